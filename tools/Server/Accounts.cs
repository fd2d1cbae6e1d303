using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Serialization;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>Identifies a signed-in player. The client sends both with every request.</summary>
public sealed record SessionKey(string OpenId, string Token);

/// <summary>The accounts and session keys of the account server. Of passwords and keys only hashes are stored.</summary>
internal sealed class Accounts
{
    private const int FirstOpenId = 1001;
    private const int HashRounds = 100_000;

    /// <summary>Anybody can make accounts, and each start has to read all of them.</summary>
    private const int LongestName = 100;

    /// <summary>
    /// How long a player who stays away remains signed in. Long, since the server has chosen the password for most, and shown it once.
    /// </summary>
    private static readonly TimeSpan _keyLife = TimeSpan.FromDays(365);

    private sealed record Account(string OpenId, byte[] Salt, byte[] Hash);
    private sealed record Key(string OpenId, DateTime Ends);
    private sealed record Book([property: JsonRequired] Dictionary<string, Account> Accounts, [property: JsonRequired] Dictionary<string, Key> Keys);

    private readonly Lock _lock = new();
    private readonly KeptFile _file;
    private readonly ServerOptions _options;
    private readonly Lazy<Book> _book;

    /// <summary>
    /// The pages that showed new players their name and password, by the visit on which they asked. Only in memory, because of the
    /// passwords.
    /// </summary>
    private readonly Dictionary<string, HttpReply> _newcomers = [];

    /// <param name="options">Name the account that is there from the start.</param>
    /// <param name="file">Where accounts and keys outlive the server.</param>
    public Accounts(ServerOptions options, KeptFile file)
    {
        _options = options;
        _file = file;
        // If the file can't be read now, the next request tries again.
        _book = new Lazy<Book>(Open, LazyThreadSafetyMode.PublicationOnly);
    }

    /// <summary>Signs in without a password, for tests and tools in this process.</summary>
    public SessionKey SignIn(string entry)
    {
        lock (_lock)
            return NewKey(_book.Value.Accounts[entry]);
    }

    /// <summary>Whether the key belongs to that player and is still good.</summary>
    public bool Knows(string openId, string token)
    {
        lock (_lock)
            return _book.Value.Keys.TryGetValue(HashOf(token), out var key) && key.OpenId == openId && key.Ends > DateTime.UtcNow;
    }

    public string NameOf(string openId)
    {
        lock (_lock)
            return _book.Value.Accounts.First(account => account.Value.OpenId == openId).Key;
    }

    /// <summary>POST /Auth/ with a name and a password, or /Auth/&lt;token&gt;/ with the key of an earlier sign-in.</summary>
    public HttpReply SignIn(HttpRequest request)
    {
        lock (_lock)
        {
            if (request.Route.Split('/') is [_, var token])
            {
                var (keyHash, ends) = (HashOf(token), DateTime.UtcNow + _keyLife);
                if (!_book.Value.Keys.TryGetValue(keyHash, out var key) || key.Ends <= DateTime.UtcNow)
                    return HttpReply.Refusal(ErrorMessageBox.ErrorTokenVerifyFailed);
                // Whoever keeps coming back stays signed in. Saved once a day, not at each start.
                if (ends - key.Ends > TimeSpan.FromDays(1))
                {
                    _book.Value.Keys[keyHash] = key = key with { Ends = ends };
                    _file.TryWrite(_book.Value);
                }
                return Authorise(request, NameOf(key.OpenId), new SessionKey(key.OpenId, token), key.Ends);
            }

            var body = (ApiAuthInfo)request.Read(ApiAuthInfo.Descriptor);
            if (!_book.Value.Accounts.TryGetValue(body.Entry, out var account))
                return HttpReply.Refusal(ErrorMessageBox.ErrorAccountNotExist);
            if (!CryptographicOperations.FixedTimeEquals(account.Hash, HashOf(body.Password, account.Salt)))
                return HttpReply.Refusal(ErrorMessageBox.ErrorPasswordDoNotMatch);
            return Authorise(request, body.Entry, NewKey(account), DateTime.UtcNow + _keyLife);
        }
    }

    /// <summary>POST /EntryReg/: a new name and its password.</summary>
    public HttpReply SignUp(HttpRequest request)
    {
        var body = (ApiEntryReg)request.Read(ApiEntryReg.Descriptor);
        if (body.Entry == "" || body.Password == "")
            return HttpReply.Refusal(ErrorMessageBox.ErrorContentIsEmpty);
        if (body.Entry.Length > LongestName)
            return HttpReply.Refusal(ErrorMessageBox.ErrorTextTooLong);
        lock (_lock)
        {
            if (_book.Value.Accounts.ContainsKey(body.Entry))
                return HttpReply.Refusal(ErrorMessageBox.ErrorEntryHasBeenUsed);
            SetPassword(_book.Value, body.Entry, body.Password);
            try
            {
                _file.Write(_book.Value);
            }
            catch
            {
                _book.Value.Accounts.Remove(body.Entry); // Otherwise the name would be taken when the player tries again.
                throw;
            }
        }
        return HttpReply.Record(request, new ApiEntryReg.Types.result { Entry = body.Entry, EntryType = body.EntryType, SocialType = body.SocialType });
    }

    /// <summary>
    /// Makes an account for a new player, and fills its name, password and session key into the page that shows them. A second request on
    /// the same visit gets the same page.
    /// </summary>
    public HttpReply SignUp(HttpReply page, string? visit)
    {
        lock (_lock)
        {
            if (visit is not null && _newcomers.TryGetValue(visit, out var given))
                return given;
            var number = _book.Value.Accounts.Count + 1;
            while (_book.Value.Accounts.ContainsKey($"{_options.Account}-{number}"))
                number++; // Somebody has chosen that name.
            var name = $"{_options.Account}-{number}";
            var password = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(5));
            SetPassword(_book.Value, name, password);
            var key = NewKey(_book.Value.Accounts[name]);
            var text = Encoding.UTF8.GetString(page.Body).Replace("{name}", name).Replace("{password}", password).Replace("{token}", key.Token);
            page = page with { Body = Encoding.UTF8.GetBytes(text) };
            if (visit is not null)
                _newcomers[visit] = page;
            return page;
        }
    }

    /// <summary>Tries once more to save if that failed the last time: a full disk may have room by now.</summary>
    public void SaveRest()
    {
        lock (_lock)
        {
            if (_file.IsBehind)
                _file.TryWrite(_book.Value);
        }
    }

    private static HttpReply Authorise(HttpRequest request, string entry, SessionKey key, DateTime ends) => HttpReply.Record(request, new ApiAuthInfo.Types.result
    {
        Result = new DbAuthInfo
        {
            TokenAccess = key.Token,
            OpenId = key.OpenId,
            AccountId = ulong.Parse(key.OpenId),
            Entry = entry,
            Verified = true,
            ExpireSeconds = (uint)(ends - DateTime.UtcNow).TotalSeconds,
        },
    });

    private SessionKey NewKey(Account account)
    {
        var token = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
        foreach (var (old, _) in _book.Value.Keys.Where(key => key.Value.Ends < DateTime.UtcNow))
            _book.Value.Keys.Remove(old);
        _book.Value.Keys[HashOf(token)] = new Key(account.OpenId, DateTime.UtcNow + _keyLife);
        _file.TryWrite(_book.Value);
        return new SessionKey(account.OpenId, token);
    }

    private Book Open()
    {
        var book = _file.Read<Book>("accounts made here have to be made again") ?? new Book([], []);
        SetPassword(book, _options.Account, _options.Password);
        return book;
    }

    /// <summary>Adds an account, or gives an existing one a new password.</summary>
    private static void SetPassword(Book book, string entry, string password)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        // One above the highest ID, not the number of accounts: after an account was deleted by hand, a new player would get somebody else's ID
        // and belongings. The keys count too, since they still have the IDs of deleted accounts.
        var given = book.Accounts.Values.Select(static account => account.OpenId).Concat(book.Keys.Values.Select(static key => key.OpenId));
        var next = given.Select(int.Parse).DefaultIfEmpty(FirstOpenId - 1).Max() + 1;
        var openId = book.Accounts.TryGetValue(entry, out var known) ? known.OpenId : next.ToString();
        book.Accounts[entry] = new Account(openId, salt, HashOf(password, salt));
    }

    private static byte[] HashOf(string password, byte[] salt) => Rfc2898DeriveBytes.Pbkdf2(password, salt, HashRounds, HashAlgorithmName.SHA256, 32);
    internal static string HashOf(string token) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(token)));
}
