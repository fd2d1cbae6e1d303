/*
 * Tests the game's loopback server over real connections: its routes, accounts, files, faults,
 * updates and purchases. The constructor starts a server on an empty temporary folder, and a test
 * writes its fixtures there before it sends requests. SignIn adds the headers of a player, Ask
 * sends a protobuf request and unwraps the common envelope, and Read takes the typed message out
 * of that. Exchange and the tests with TcpClient work below HTTP, where HttpClient would hide or
 * refuse what is tested. Tests about saved accounts start further servers with a Keep folder
 * inside the same temporary one.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Http.Headers;
using System.Net.Sockets;
using System.Runtime.Versioning;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Google.Protobuf;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Server;

public sealed class HttpTests : IDisposable
{
    /// <summary>
    /// Serves as the folder for both fixtures and patches, and is deleted with all its contents
    /// after the test.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("zvk-server-").FullName;
    private readonly LoopbackServer _server;
    private readonly HttpClient _client;

    public HttpTests()
    {
        _server = LoopbackServer.Start(new ServerOptions { Fixtures = _folder + "/", Patches = _folder });
        // Redirects aren't followed, so a test sees the reply that the server really gave. The
        // timeout turns a request without an answer into a failure instead of a test that hangs.
        _client = new HttpClient(new SocketsHttpHandler { AllowAutoRedirect = false }) { BaseAddress = new Uri(_server.Address), Timeout = TimeSpan.FromSeconds(20) };
    }

    public void Dispose()
    {
        _client.Dispose();
        // The server stops before its folder is deleted, so it can't read or write there in the
        // meantime.
        _server.Dispose();
        Directory.Delete(_folder, true);
    }

    private void Fixture(string name, string text)
    {
        var file = Path.Combine(_folder, name);
        // The name may contain folders, as in "Shop/1/Goods.json", which have to exist before the
        // file is written.
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }

    /// <summary>Signs in. From now on all requests have the headers that the game sends.</summary>
    private void SignIn()
    {
        // Takes the key directly from the server and not over HTTP. Token and OpenId belong
        // together: the server refuses a token with another player's OpenId.
        var key = _server.SignIn();
        _client.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Token", key.Token);
        _client.DefaultRequestHeaders.Add("OpenId", key.OpenId);
        _client.DefaultRequestHeaders.Add("WorldId", "1");
        _client.DefaultRequestHeaders.Accept.ParseAdd("application/wireformat");
    }

    /// <summary>
    /// Sends GET unless told otherwise. The number goes out as "msgseq", by which the server
    /// recognises a request that is sent again. The status isn't checked here, but the reply must
    /// have the binary format, or parsing it would make no sense.
    /// </summary>
    private async Task<RestfulResponse> Ask(string path, HttpMethod? method = null, IMessage? body = null, string? number = null)
    {
        using var request = new HttpRequestMessage(method ?? HttpMethod.Get, path);
        if (body is not null)
        {
            request.Content = new ByteArrayContent(body.ToByteArray());
            request.Content.Headers.ContentType = new MediaTypeHeaderValue("application/wireformat");
        }
        if (number is not null)
            request.Headers.Add("msgseq", number);
        using var reply = await _client.SendAsync(request);
        Assert.Equal("application/wireformat", reply.Content.Headers.ContentType?.ToString());
        return RestfulResponse.Parser.ParseFrom(await reply.Content.ReadAsByteArrayAsync());
    }

    private static T Read<T>(RestfulResponse response) where T : IMessage<T>, new()
    {
        Assert.Equal(RestfulResponse.Types.ResponseType.Message, response.Type);
        var message = new T();
        // Protobuf bytes don't say what type they are, and the wrong type may parse without an
        // error. So the name in the envelope is compared first.
        Assert.Equal(message.Descriptor.FullName, response.Message.Type);
        message.MergeFrom(response.Message.Data);
        return message;
    }

    /// <summary>
    /// The type of an empty answer follows from the route and the verb: GET on the list of mails
    /// gives "ApiMail.get", PATCH on a single one "ApiMail.result". A leading "/zvk" may be
    /// missing, and a route without a result of its own gives "NoneResponse".
    /// </summary>
    [Theory]
    [InlineData("GET", "/zvk/mail/", "ApiMail.get")]
    [InlineData("PATCH", "/zvk/mail/5/", "ApiMail.result")]
    [InlineData("GET", "/baseinfo", "ApiPlayerBaseInfo.result")]
    [InlineData("POST", "/zvk/messagebroad/", "NoneResponse")]
    [InlineData("GET", "/zvk/task/activepoint/", "ApiTaskActivePoint.result")]
    [InlineData("GET", "/Dir/", "ReqDir.result")]
    [InlineData("POST", "/zvk/equip/on/", "ApiEquipOn.result")]
    public async Task A_route_without_a_fixture_answers_as_the_schema_says(string verb, string path, string type)
    {
        Fixture("equip.json", """{ "type": "STEquip", "key": "uid", "list": [] }""");
        SignIn();
        Assert.Equal(type, (await Ask(path, new HttpMethod(verb))).Message.Type);
    }

    [Fact]
    public async Task Records_can_be_asked_for_in_pages_by_their_keys_or_one_by_one()
    {
        // A comment and a comma after the last record are allowed in fixtures, and this one has
        // both. "key" names the field by which records are found.
        Fixture("item.json", """
            // The keeper's bag.
            { "type": "STItem", "key": "id", "list": [ {"id": 7, "count": 1}, {"id": 8, "count": 2}, {"id": 9, "count": 3}, ] }
            """);
        SignIn();

        var first = await Ask("/zvk/item/?page=1&perPage=2");
        Assert.Equal("STItem", first.RepeatedMessage.Type);
        // Three records at two per page: the first page points to page 2, and the last one has 0
        // as its next page.
        Assert.Equal(new PageInfo { Next = 2, Total = 3, PerPage = 2 }, first.PageInfo);
        var last = await Ask("/zvk/item/?page=2&perPage=2");
        Assert.Equal(0, last.PageInfo.Next);
        Assert.Equal([1, 2, 3], first.RepeatedMessage.Datas.Concat(last.RepeatedMessage.Datas).Select(data => STItem.Parser.ParseFrom(data).Count));

        // Records come in the order asked for. The unknown key 5 yields an empty record with count
        // 0 in its place, so the answers still line up with the keys: 3, 0, 1.
        var asked = await Ask("/zvk/item/?perPage=3&uids=9,5,7");
        Assert.Equal([3, 0, 1], asked.RepeatedMessage.Datas.Select(data => STItem.Parser.ParseFrom(data).Count));
        Assert.Equal(2, Read<STItem>(await Ask("/zvk/item/8/")).Count);
    }

    [Fact]
    public async Task A_change_is_kept_and_a_request_sent_again_changes_nothing()
    {
        // This fixture names no key, and its records are found by "id".
        Fixture("mail.json", """{ "type": "DbMail", "list": [ {"id": 1, "title": "Concert"}, {"id": 2} ] }""");
        Fixture("ActorGroup/1.json", """{ "result": { "name": "evening", "members": [ {"index": 1, "actorUid": 1} ] } }""");
        SignIn();

        // The request sets nothing but Read, so the title from the fixture must survive. The GET
        // that follows shows that the change was kept and not just echoed.
        var taken = Read<ApiMail.Types.result>(await Ask("/zvk/mail/1/", HttpMethod.Patch, new ApiMail { Read = true })).Result;
        Assert.True(taken is { Read: true, Title: "Concert" });
        Assert.True(Read<DbMail>(await Ask("/zvk/mail/1/")).Read);

        // The list in a request replaces the stored one instead of being appended to it, while the
        // name, which the request doesn't mention, stays "evening".
        var members = new ApiActorGroup { Members = { new DBGamePlayer.Types.ActorGroupInfo.Types.Group.Types.Member { Index = 1, ActorUid = 4 } } };
        await Ask("/zvk/ActorGroup/1/", HttpMethod.Put, members);
        var group = Read<ApiActorGroup.Types.result>(await Ask("/zvk/ActorGroup/1/")).Result;
        Assert.Equal(("evening", members.Members), (group.Name, group.Members));

        // The second request has the same number, so it gets the first answer again although mail
        // 2 is gone by then. The third has no number, counts as a new request and finds nothing.
        Assert.Equal(2u, Read<ApiMail.Types.result>(await Ask("/zvk/mail/2/", HttpMethod.Delete, number: "5")).Result.Id);
        Assert.Equal(2u, Read<ApiMail.Types.result>(await Ask("/zvk/mail/2/", HttpMethod.Delete, number: "5")).Result.Id);
        Assert.Equal(HttpStatusCode.NotFound, (await _client.DeleteAsync("/zvk/mail/2/")).StatusCode);
    }

    /// <summary>Authors start the server there. In a build the tables lie beside the fixtures.</summary>
    [Fact]
    public void A_server_that_reads_the_games_sources_finds_their_tables()
    {
        // Lies beside the folder "Server" that is passed to Fixtures below, not inside it. The
        // file is found by the name of the message type.
        Fixture("Data/Xlsx/DungeonReward.json", """[{"dungeonId": 1}] // The first""");
        Assert.Equal(1, Assert.Single(new Fixtures(Path.Combine(_folder, "Server"), "").Table<DungeonReward>()).DungeonId);
    }

    [Fact]
    public async Task Fixtures_are_filled_with_addresses_and_dates_and_files_outside_their_folder_stay_private()
    {
        Fixture("notice/en.html", "<a href='{server}/next'>{3 days ago}</a>");
        // The path of this file begins with that of the fixture folder without being inside it. A
        // check that merely compares the beginnings of paths would let it through.
        File.WriteAllText(_folder + ".txt", "private");
        try
        {
            // The file is found without its extension, which decides the content type, and the
            // query doesn't matter.
            var page = await _client.GetAsync("/notice/en?app=zvk");
            Assert.Equal("text/html", page.Content.Headers.ContentType?.ToString());
            var text = await page.Content.ReadAsStringAsync();
            Assert.StartsWith($"<a href='{_server.Address}/next'>", text);
            // Splitting at the angle brackets leaves the text between the tags at index 2. It must
            // be the Unix time three days ago, with five seconds of tolerance for the time the
            // test takes.
            Assert.Equal(DateTimeOffset.UtcNow.AddDays(-3).ToUnixTimeSeconds(), long.Parse(text.Split('>', '<')[2]), 5.0);
            // The slash is encoded, since HttpClient would otherwise resolve the ".." itself and
            // the server wouldn't get to see it.
            Assert.Equal(HttpStatusCode.NotFound, (await _client.GetAsync($"/..%2f{Path.GetFileName(_folder)}")).StatusCode);
        }
        finally
        {
            // Lies outside the temporary folder, so Dispose wouldn't remove it.
            File.Delete(_folder + ".txt");
        }
    }

    [Fact]
    public async Task Only_signed_in_players_get_answers_from_the_game_server()
    {
        async Task<(HttpStatusCode Status, string Text)> Post(string path, string json)
        {
            using var reply = await _client.PostAsync(path, new StringContent(json, new MediaTypeHeaderValue("application/json")));
            return (reply.StatusCode, await reply.Content.ReadAsStringAsync());
        }

        // The four requests go through the account step by step: unknown, created, name taken,
        // wrong password. The failures are told apart by the error name in the text.
        Assert.Contains("Error_AccountNotExist", (await Post("/Auth/", """{"entry": "lotte", "password": "x"}""")).Text);
        Assert.Equal(HttpStatusCode.OK, (await Post("/EntryReg/", """{"entry": "lotte", "password": "why"}""")).Status);
        Assert.Contains("Error_EntryHasBeenUsed", (await Post("/EntryReg/", """{"entry": "lotte", "password": "mine"}""")).Text);
        Assert.Contains("Error_PasswordDoNotMatch", (await Post("/Auth/", """{"entry": "lotte", "password": "mine"}""")).Text);

        var key = ApiAuthInfo.Types.result.Parser.ParseJson((await Post("/Auth/", """{"entry": "lotte", "password": "why"}""")).Text).Result;
        // An access token in the path signs the same player in again. An invented one gets 507,
        // while a game route without a valid key gets 510.
        Assert.Equal(key.OpenId, ApiAuthInfo.Types.result.Parser.ParseJson(await _client.GetStringAsync($"/Auth/{key.TokenAccess}/")).Result.OpenId);
        Assert.Equal(507, (int)(await _client.GetAsync("/Auth/guess/")).StatusCode);

        Assert.Equal(510, (int)(await _client.GetAsync("/zvk/baseinfo/")).StatusCode);
        SignIn();
        Assert.Equal(HttpStatusCode.OK, (await _client.GetAsync("/zvk/baseinfo/")).StatusCode);
        _client.DefaultRequestHeaders.Remove("OpenId");
        _client.DefaultRequestHeaders.Add("OpenId", key.OpenId); // With someone else's key.
        Assert.Equal(510, (int)(await _client.GetAsync("/zvk/baseinfo/")).StatusCode);
        _server.Answer("open", static request => HttpReply.Text($"for '{request.Player}'")); // Needs no key, so its sender is nobody.
        Assert.Equal("for ''", await _client.GetStringAsync("/open"));
        // The token was part of a path above, so the server has to leave it out of the requests
        // that it records.
        Assert.DoesNotContain(_server.Requests, request => request.ToString().Contains(key.TokenAccess));
    }

    /// <summary>Anybody can send these: a page in the player's browser, another user of the computer, or the whole internet.</summary>
    [Fact]
    public async Task Strangers_can_fill_neither_the_memory_nor_the_list_of_accounts()
    {
        using var longName = new StringContent($$"""{"entry": "{{new string('a', 1000)}}", "password": "x"}""");
        Assert.Contains("Error_TextTooLong", await (await _client.PostAsync("/EntryReg/", longName)).Content.ReadAsStringAsync());

        // One megabyte of zeros shrinks to a few kilobytes, so the size of the body as sent says
        // little. The limit has to hold for what comes out of it.
        using var small = new ByteArrayContent(Lz4.Pack(new byte[1 << 20]));
        small.Headers.ContentEncoding.Add("lz4");
        await Assert.ThrowsAsync<HttpRequestException>(() => _client.PostAsync("/EntryReg/", small));
    }

    [Fact]
    public async Task Pages_of_other_sites_get_no_answer()
    {
        Fixture("page.txt", "0123456789");
        // A browser names the site of the page in this header. The server's own address is
        // accepted; with another one the same request must fail.
        _client.DefaultRequestHeaders.Add("Origin", _server.Address);
        Assert.Equal("0123456789", await _client.GetStringAsync("/page"));
        _client.DefaultRequestHeaders.Remove("Origin");
        _client.DefaultRequestHeaders.Add("Origin", "https://elsewhere.example");
        await Assert.ThrowsAsync<HttpRequestException>(() => _client.GetStringAsync("/page"));
    }

    /// <summary>The terminal of whoever runs the server would obey them.</summary>
    [Theory]
    [InlineData("GET /%1b]0;title%07 HTTP/1.1")]
    [InlineData("\u001b]0;title\a")]
    public async Task The_log_has_no_control_characters_from_a_request(string line)
    {
        // Completed by the first logged text; TrySetResult ignores later ones instead of throwing.
        var logged = new TaskCompletionSource<string>();
        _server.Logged += text => logged.TrySetResult(text);
        using var client = new TcpClient("127.0.0.1", new Uri(_server.Address).Port);
        // Written to the socket directly, because HttpClient wouldn't send such a line.
        client.GetStream().Write(Encoding.ASCII.GetBytes($"{line}\r\n\r\n"));
        Assert.DoesNotContain(await logged.Task, char.IsControl);
    }

    [Fact]
    public async Task Accounts_survive_a_restart_and_no_password_is_saved()
    {
        var options = new ServerOptions { Keep = Path.Combine(_folder, "keep") };
        SessionKey key;
        // This server has to be closed before the file is changed, so that the second one starts
        // from what is on disk.
        using (var first = LoopbackServer.Start(options))
            key = first.SignIn();
        var file = Path.Combine(options.Keep, "accounts.json");
        Assert.DoesNotContain(options.Password, File.ReadAllText(file));
        Assert.DoesNotContain(key.Token, File.ReadAllText(file));
        // On Unix, only the owner may read and write the file.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));

        // The key would end tomorrow. Signing in with it makes it last longer.
        var tomorrow = $"{DateTime.UtcNow.AddDays(1):O}";
        // Replaces the value after each "Ends" and leaves the rest of the file alone. If that date
        // is gone after the sign-in, the key was prolonged and also saved.
        File.WriteAllText(file, Regex.Replace(File.ReadAllText(file), "(?<=\"Ends\":\")[^\"]*", tomorrow));
        using var second = LoopbackServer.Start(options);
        using var client = new HttpClient();
        Assert.Contains(key.OpenId, await client.GetStringAsync($"{second.Address}/Auth/{key.Token}/"));
        Assert.DoesNotContain(tomorrow, File.ReadAllText(file));
    }

    [Fact]
    public async Task A_name_stays_free_when_its_account_could_not_be_saved()
    {
        var options = new ServerOptions { Keep = Path.Combine(_folder, "keep") };
        using var server = LoopbackServer.Start(options);
        using var client = new HttpClient();
        async Task<HttpStatusCode> SignUp()
        {
            using var lotte = new StringContent("""{"entry": "lotte", "password": "why"}""", new MediaTypeHeaderValue("application/json"));
            using var reply = await client.PostAsync($"{server.Address}/EntryReg/", lotte);
            return reply.StatusCode;
        }

        // A folder of this name blocks the new file that is written before it replaces the old
        // one, so saving fails.
        var inTheWay = Directory.CreateDirectory(Path.Combine(options.Keep, "accounts.json.new"));
        Assert.Equal(HttpStatusCode.InternalServerError, await SignUp());
        inTheWay.Delete();
        // If the failed attempt had kept the name in memory, this one would be told that it is in
        // use.
        Assert.Equal(HttpStatusCode.OK, await SignUp());
    }

    [Fact]
    public async Task A_new_player_gets_no_name_that_somebody_else_has_chosen()
    {
        // The server fills in a free name for a new player. With "keeper-3" taken, the offer has
        // to move on to the next number.
        Fixture("signup/new.html", "{name}");
        using var chosen = new StringContent("""{"entry": "keeper-3", "password": "mine"}""", new MediaTypeHeaderValue("application/json"));
        using var reply = await _client.PostAsync("/EntryReg/", chosen);
        Assert.Equal("keeper-4", await _client.GetStringAsync("/signup/new/"));
    }

    /// <summary>
    /// Removes either the first or the last account. An id taken from the number of accounts would
    /// repeat one in both cases, and one taken from the highest id left would repeat that of a
    /// deleted last account.
    /// </summary>
    [Theory]
    [InlineData("joss")]
    [InlineData("lotte")]
    public async Task After_an_account_was_deleted_by_hand_a_new_player_gets_one_that_nobody_had(string deleted)
    {
        var options = new ServerOptions { Keep = Path.Combine(_folder, "keep") };
        var file = Path.Combine(options.Keep, "accounts.json");
        // Each call runs its own server on the same folder, as after a restart. The file is read
        // while that server still runs, so accounts have to be saved by the time the replies
        // arrive.
        async Task<JsonNode> SignUpAndIn(params string[] names)
        {
            using var server = LoopbackServer.Start(options);
            using var client = new HttpClient();
            foreach (var (name, path) in names.SelectMany(static name => new[] { (name, "EntryReg"), (name, "Auth") }))
            {
                using var player = new StringContent($$"""{"entry": "{{name}}", "password": "why"}""", new MediaTypeHeaderValue("application/json"));
                using var reply = await client.PostAsync($"{server.Address}/{path}/", player);
            }
            return JsonNode.Parse(File.ReadAllText(file))!;
        }

        var book = await SignUpAndIn("joss", "lotte");
        var given = book["Accounts"]!.AsObject().Select(static account => (string?)account.Value!["OpenId"]).ToList();
        book["Accounts"]!.AsObject().Remove(deleted);
        File.WriteAllText(file, book.ToJsonString());
        // Compared with the ids of both earlier players, including the deleted one, whose progress
        // a new player must not inherit.
        Assert.DoesNotContain((string?)(await SignUpAndIn("pim"))["Accounts"]!["pim"]!["OpenId"], given);
    }

    /// <summary>
    /// Broken JSON, valid JSON without accounts, and an empty file all count as damaged.
    /// </summary>
    [Theory]
    [InlineData("{")]
    [InlineData("{}")]
    [InlineData("")]
    public async Task A_damaged_accounts_file_is_put_aside_and_reported(string content)
    {
        var options = new ServerOptions { Keep = Path.Combine(_folder, "keep") };
        Directory.CreateDirectory(options.Keep);
        File.WriteAllText(Path.Combine(options.Keep, "accounts.json"), content);
        using var server = LoopbackServer.Start(options);
        var reports = new List<string>();
        // Added after the start, so the damage must be reported later than that, when the accounts
        // are needed.
        server.Failed += reports.Add;
        var key = server.SignIn();
        using var client = new HttpClient();
        Assert.Contains(key.OpenId, await client.GetStringAsync($"{server.Address}/Auth/{key.Token}/"));
        Assert.Contains("is damaged", Assert.Single(reports));
        // The old content has to survive under another name, so that somebody can still repair it.
        Assert.Equal(content, File.ReadAllText(Directory.GetFiles(options.Keep, "*damaged*").Single()));
    }

    [Fact]
    public async Task A_file_that_a_virus_scanner_holds_for_a_moment_is_read_and_replaced_all_the_same()
    {
        var file = new KeptFile(_folder, "kept.json", static _ => { });
        file.Write<string[]>(["lamp"]);
        // The file can't be opened while it is held, so reading has to try again until it is free.
        // The same goes for replacing it in the next step.
        Assert.Equal(["lamp"], await WhileHeld(() => file.Read<string[]>("")));
        Assert.Equal(["oil"], await WhileHeld(() =>
        {
            file.Write<string[]>(["oil"]);
            return file.Read<string[]>("");
        }));

        async Task<string[]> WhileHeld(Func<string[]?> act)
        {
            // Opened without sharing, which locks others out. The action starts on another thread
            // meanwhile and has 200 milliseconds to run into the lock before it is lifted.
            var scanner = File.Open(Path.Combine(_folder, "kept.json"), FileMode.Open, FileAccess.Read, FileShare.None);
            var acting = Task.Run(act);
            await Task.Delay(200);
            scanner.Dispose();
            return (await acting)!;
        }
    }

    /// <summary>With nohup, the program can't read its input, and in a year its log may fill the disk.</summary>
    [Fact(Skip = "there is no full disk here", SkipUnless = nameof(HasFullDisk))]
    public async Task The_program_answers_when_it_can_neither_read_commands_nor_log()
    {
        _server.Dispose(); // The program takes its port.
        // The shell passes the program's path as $0 and the port as $1. Input comes from /dev/null
        // and ends at once, and both outputs go to /dev/full, where each write fails. With exec
        // the program takes the place of the shell, so Kill reaches the program itself.
        string[] command = ["-c", "exec \"$0\" --port $1 0>/dev/null >/dev/full 2>&1", Path.Combine(AppContext.BaseDirectory, "Zvk.Server"), $"{_client.BaseAddress!.Port}"];
        using var program = Process.Start("sh", command);
        try
        {
            for (var tries = 0; ; tries++)
            {
                try
                {
                    Assert.Contains("entries", await _client.GetStringAsync("/config"));
                    break;
                }
                catch (HttpRequestException) when (tries < 100 && !program.HasExited)
                {
                    await Task.Delay(100);
                }
            }
        }
        finally
        {
            program.Kill();
        }
    }

    public static bool HasFullDisk => File.Exists("/dev/full");

    /// <summary>
    /// The test below has nothing to show for these users: Windows has no such file modes, and a
    /// privileged user can read the file regardless.
    /// </summary>
    public static bool NothingIsLocked => OperatingSystem.IsWindows() || Environment.IsPrivilegedProcess;

    [UnsupportedOSPlatform("windows")]
    [Fact(Skip = "this user may read all files", SkipWhen = nameof(NothingIsLocked))]
    public async Task An_accounts_file_that_is_locked_for_a_moment_is_read_all_the_same()
    {
        var options = new ServerOptions { Keep = Path.Combine(_folder, "keep") };
        SessionKey key;
        using (var first = LoopbackServer.Start(options))
            key = first.SignIn();
        var file = Path.Combine(options.Keep, "accounts.json");
        // Takes away all rights, even those of the owner, so the second server can't read its
        // accounts for now.
        File.SetUnixFileMode(file, UnixFileMode.None);
        using var second = LoopbackServer.Start(options);
        using var client = new HttpClient();
        // Not awaited yet, so that the request is under way when the rights come back. The server
        // has to keep trying instead of answering that the key is unknown.
        var answer = client.GetStringAsync($"{second.Address}/Auth/{key.Token}/");
        await Task.Delay(200);
        File.SetUnixFileMode(file, UnixFileMode.UserRead | UnixFileMode.UserWrite);
        Assert.Contains(key.OpenId, await answer);
    }

    /// <summary>
    /// Both mistakes are on the second line: a field name that the schema doesn't have, and a
    /// bracket where a value should be. The report must give that line and a word that helps to
    /// find the mistake.
    /// </summary>
    [Theory]
    [InlineData("{\"dirWorld\": {\"worldInfo\": {\n\"worldNaem\": \"Quay\"}}}", 2, "worldNaem")]
    [InlineData("{\"dirWorld\":\n}", 2, "invalid")]
    public async Task A_mistake_in_a_fixture_is_reported_with_its_file_and_line(string content, int line, string word)
    {
        File.WriteAllText(Path.Combine(_folder, "Dir.json"), content);
        var reports = new List<string>();
        _server.Failed += reports.Add;
        Assert.Equal(HttpStatusCode.InternalServerError, (await _client.GetAsync("/Dir/")).StatusCode);
        var report = Assert.Single(reports);
        Assert.Contains($"Dir.json({line}): ", report, StringComparison.Ordinal);
        Assert.Contains(word, report, StringComparison.Ordinal);
    }

    [Fact]
    public async Task An_update_check_lists_the_patches_that_the_client_lacks()
    {
        File.WriteAllText(Path.Combine(_folder, "1.zip"), "old");
        File.WriteAllText(Path.Combine(_folder, "2.zip"), "123456789"); // Its CRC-32 is cbf43926.

        var info = PatchVersionInfo.Parser.ParseJson(await _client.GetStringAsync("/clientupdate/?api_version=2&version=1.0.3.1&tiny=0"));
        Assert.Equal("1.0.3.2", info.Version);
        var patch = Assert.Single(info.History);
        // The checksum field is a signed int and this value is larger than its maximum, so the
        // conversion has to wrap around.
        Assert.Equal((2, 9, unchecked((int)0xcbf43926)), (patch.Version, patch.Length, patch.Checksum));
        Assert.Equal("123456789", await _client.GetStringAsync(patch.Urls[0]));
        Assert.Empty(PatchVersionInfo.Parser.ParseJson(await _client.GetStringAsync("/clientupdate/?version=1.0.3.2")).History);

        // An app older than OldestApp can't be patched. It gets an entry with version 0 that leads
        // to a page under the public address from the options, while the test itself still reaches
        // the server at its local one. The version sent here also has a hyphen in it, which must
        // not upset the check.
        using var strict = LoopbackServer.Start(new ServerOptions { OldestApp = new Version(1, 1), Address = "https://play.example.org" });
        var app = PatchVersionInfo.Parser.ParseJson(await _client.GetStringAsync(strict.Address + "/clientupdate/?version=1.0.3-2836056145.2")).History[0];
        Assert.Equal((0, "https://play.example.org/new-version"), (app.Version, app.Urls[0]));
    }

    /// <summary>
    /// What the number means depends on the fault: bytes sent before the cut, how much the stated
    /// length is off (10 + 1 = 11), the status, or the position of the wrong byte. In the last row
    /// that byte isn't valid text, so it reads as U+FFFD. Null as the expected text stands for a
    /// connection that breaks with an exception.
    /// </summary>
    [Theory]
    [InlineData(Fault.Cut, 4, "Content-Length: 10\r\n\r\n0123")]
    [InlineData(Fault.WrongLength, 1, "Content-Length: 11\r\n\r\n0123456789")]
    [InlineData(Fault.NoReply, 0, "")]
    [InlineData(Fault.Refuse, 0, null)]
    [InlineData(Fault.Status, 503, "503")]
    [InlineData(Fault.Redirect, 302, "Location: /again\r\n")]
    [InlineData(Fault.WrongBytes, 0, "\r\n\r\n\ufffd123456789")]
    public async Task A_fault_that_is_asked_for_once_spoils_one_reply(Fault fault, int number, string? seen)
    {
        Fixture("page.txt", "0123456789");
        _server.Faults.Add("/page", fault, number, "/again", times: 1);
        if (seen is null)
            await Assert.ThrowsAnyAsync<IOException>(() => Exchange("/page"));
        else if (seen == "")
            Assert.Equal("", await Exchange("/page"));
        else
            Assert.Contains(seen, await Exchange("/page"));
        // The fault was added for one time, so the same request must now succeed.
        Assert.EndsWith("\r\n\r\n0123456789", await Exchange("/page"));
    }

    [Fact]
    public async Task A_stalled_reply_stays_open_and_an_unreachable_server_comes_back()
    {
        Fixture("page.txt", "0123456789");
        // The asterisk matches any path. The reply stops after four bytes of its body.
        _server.Faults.Add("*", Fault.Stall, 4, times: 1);
        using (var client = new TcpClient("127.0.0.1", _client.BaseAddress!.Port))
        {
            client.GetStream().Write("GET /page HTTP/1.1\r\n\r\n"u8);
            using var reader = new StreamReader(client.GetStream());
            // Skips the status line and headers, up to the empty line before the body.
            while (reader.ReadLine() != "")
            {
            }
            var text = new char[10];
            Assert.Equal(4, reader.ReadBlock(text, 0, 4));
            // Waits 50 milliseconds. The poll would also succeed if the server had closed the
            // connection, so false means that it is open and silent.
            Assert.False(client.Client.Poll(50_000, SelectMode.SelectRead));
        }

        _server.Reachable = false;
        Assert.ThrowsAny<SocketException>(() => new TcpClient("127.0.0.1", _client.BaseAddress.Port).Dispose());
        // The server must come back on the same port, because the client and its address stay as
        // they were.
        _server.Reachable = true;
        Assert.Equal("0123456789", await _client.GetStringAsync("/page"));
    }

    [Fact]
    public async Task With_a_certificate_the_server_speaks_only_tls()
    {
        using var key = RSA.Create(2048);
        using var certificate = new CertificateRequest("CN=127.0.0.1", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1).CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddDays(1));
        using var server = LoopbackServer.Start(new ServerOptions { Certificate = certificate });
        // The certificate is signed by itself, so ordinary validation would refuse it. This client
        // accepts exactly this one by its thumbprint. The shared client has no such rule and must
        // fail below.
        using var client = new HttpClient(new HttpClientHandler { ServerCertificateCustomValidationCallback = (_, shown, _, _) => shown!.Thumbprint == certificate.Thumbprint });
        Assert.Contains($"\"{server.Address}/\"", await client.GetStringAsync(server.Address + "/config"));
        await Assert.ThrowsAsync<HttpRequestException>(() => _client.GetStringAsync(server.Address + "/config"));
    }

    [Fact]
    public async Task Requests_and_replies_can_be_compressed()
    {
        // Sends back the body as the handler sees it. If the server didn't unpack the request
        // first, the text wouldn't match after the single Unpack at the end.
        _server.Answer("/echo", request => new HttpReply(200, "text/plain", request.Body));
        var text = new string('a', 300);
        using var request = new HttpRequestMessage(HttpMethod.Post, "/echo") { Content = new ByteArrayContent(Lz4.Pack(Encoding.UTF8.GetBytes(text))) };
        request.Content.Headers.ContentEncoding.Add("lz4");
        request.Headers.AcceptEncoding.ParseAdd("lz4");
        using var reply = await _client.SendAsync(request);
        Assert.Equal(["lz4"], reply.Content.Headers.ContentEncoding);
        Assert.Equal(text, Encoding.UTF8.GetString(Lz4.Unpack(await reply.Content.ReadAsByteArrayAsync())));
    }

    [Fact]
    public async Task Attachments_and_purchases_change_what_the_player_owns()
    {
        // Type 11 stands for an item with an id here, type 7 for a resource that is simply
        // counted. The player starts with one item 101 and 100 of the resource. The mail holds two
        // more and 50, and the shop sells item 102 for 60, at most twice.
        Fixture("item.json", """{ "type": "STItem", "list": [ {"id": 101, "count": 1} ] }""");
        Fixture("baseresource.json", """{ "result": [ {"type": 7, "count": 100} ] }""");
        Fixture("mail.json", """{ "type": "DbMail", "list": [ {"id": 1, "attachments": [ {"baseRes": {"type": 11, "id": 101, "count": 2}}, {"baseRes": {"type": 7, "count": 50}} ]} ] }""");
        Fixture("Shop/1/Goods.json", """{ "get": [ {"position": 1, "good": {"type": 11, "id": 102, "count": 1}, "cost": [ {"type": 7, "count": 60} ], "buyLimit": 2} ] }""");
        SignIn();
        async Task<string> Buy(uint count) =>
            await (await _client.PostAsync("/zvk/ShopTrade/", new StringContent($$"""{"shop_id": 1, "index": 1, "buy_count": {{count}}}""", new MediaTypeHeaderValue("application/json")))).Content.ReadAsStringAsync();

        // Two cost 120 and the player has 100. The refused purchase must not use up the limit, as
        // the same order has to succeed later.
        Assert.Contains("Error_CostResourceNotEnough", await Buy(2));
        var taken = Read<ApiMail.Types.result>(await Ask("/zvk/mail/1/", HttpMethod.Patch, new ApiMail { AttachmentsGot = true }));
        // For each change, the new total comes first and then the difference: 1 + 2 = 3 and 100 +
        // 50 = 150.
        Assert.Equal([(3, 2), (150, 50)], taken.ResChange.Select(change => (change.BaseRes.Count, change.BaseRes.CountDelta)));
        // Attachments can be taken once. This request has no number, so it counts as a second
        // attempt and not as a repetition.
        Assert.Equal(507, (int)(await _client.PatchAsync("/zvk/mail/1/", new StringContent("""{"attachments_got": true}""", new MediaTypeHeaderValue("application/json")))).StatusCode);
        await Buy(2);
        // Neither the limit nor the remaining 30 would allow another purchase. The expected error
        // shows that the limit is checked first.
        Assert.Contains("Error_BuyCountLimit", await Buy(1));

        var bag = (await Ask("/zvk/item/?uids=101,102")).RepeatedMessage.Datas.Select(data => STItem.Parser.ParseFrom(data).Count);
        Assert.Equal([3, 2], bag);
        // 150 less 2 * 60 leaves 30.
        Assert.Equal(30, Read<ApiPlayerBaseResource.Types.result>(await Ask("/zvk/baseresource/")).Result[0].Count);
    }

    [Fact]
    public async Task An_order_paid_in_the_store_is_delivered_once()
    {
        Fixture("baseresource.json", """{ "result": [ {"type": 7, "count": 100} ] }""");
        Fixture("receipts.json", """{ "type": "DBPurchaseReceipt", "key": "transaction_id", "list": [] }""");
        Fixture("Tables/PurchaseInfo.json", """[ {"product_id": "jar", "purchase_res": [ {"type": 7, "count": 30} ]} ]""");
        SignIn();
        async Task<HttpStatusCode> Deliver(string product, string order) =>
            (await _client.PostAsync("/zvk/purchasedelevery/", new StringContent($$"""{"product_id": "{{product}}", "transaction_id": "{{order}}"}""", new MediaTypeHeaderValue("application/json")))).StatusCode;

        // The repeated order "a" is answered with OK as well, so that the store can finish it, but
        // it delivers nothing. The resource grows by 30 for "a" and 30 for "b", from 100 to 160.
        Assert.Equal((HttpStatusCode.OK, HttpStatusCode.OK, HttpStatusCode.OK), (await Deliver("jar", "a"), await Deliver("jar", "a"), await Deliver("jar", "b")));
        // An order without an id couldn't be recognised again, and "ship" isn't in the table of
        // products. Both are refused.
        Assert.Equal((507, 507), ((int)await Deliver("jar", ""), (int)await Deliver("ship", "c")));
        Assert.Equal(160, Read<ApiPlayerBaseResource.Types.result>(await Ask("/zvk/baseresource/")).Result[0].Count);
    }

    /// <summary>As long as an order is sent again, the store hasn't finished it. So its receipt has to stay, however old it is.</summary>
    [Fact]
    public async Task The_last_thousand_receipts_of_a_player_are_kept()
    {
        Fixture("baseresource.json", """{ "result": [ {"type": 7, "count": 100} ] }""");
        // Fills the list to its limit, with the orders 0 to 999 from oldest to newest.
        Fixture("receipts.json", $$"""{ "type": "DBPurchaseReceipt", "key": "transaction_id", "list": [{{string.Join(',', Enumerable.Range(0, 1000).Select(order => $$"""{"transaction_id": "{{order}}"}"""))}}] }""");
        Fixture("Tables/PurchaseInfo.json", """[ {"product_id": "jar", "purchase_res": [ {"type": 7, "count": 30} ]} ]""");
        SignIn();
        // Order 0 is known, so it delivers nothing, but its receipt becomes recent. "new" delivers
        // 30 and pushes out the oldest receipt, which is now that of order 1. The other three are
        // still known, hence 130.
        Assert.Equal(130, await Pay("0", "new", "0", "2", "new"));
        // The receipt of order 1 is gone, so it is delivered like a new one: 130 + 30 = 160.
        Assert.Equal(160, await Pay("1"));

        async Task<int> Pay(params string[] orders)
        {
            foreach (var order in orders)
                (await _client.PostAsync("/zvk/purchasedelevery/", new StringContent($$"""{"product_id": "jar", "transaction_id": "{{order}}"}""", new MediaTypeHeaderValue("application/json")))).EnsureSuccessStatusCode();
            return Read<ApiPlayerBaseResource.Types.result>(await Ask("/zvk/baseresource/")).Result[0].Count;
        }
    }

    /// <summary>Sends one request and returns everything that the server answers until it closes the connection.</summary>
    private async Task<string> Exchange(string path)
    {
        using var client = new TcpClient("127.0.0.1", _client.BaseAddress!.Port);
        // Asks the server to close the connection after the reply, as reading to the end wouldn't
        // return otherwise. The raw text also shows replies that HttpClient would reject, such as
        // one with a wrong length.
        await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"GET {path} HTTP/1.1\r\nconnection: close\r\n\r\n"));
        return await new StreamReader(client.GetStream()).ReadToEndAsync();
    }
}
