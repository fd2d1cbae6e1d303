using System.Net.Http.Headers;
using System.Net.Sockets;
using System.Text;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Server;

public sealed class HttpTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("zvk-server-").FullName;
    private readonly LoopbackServer _server;
    private readonly HttpClient _client;

    public HttpTests()
    {
        _server = LoopbackServer.Start(new ServerOptions { Fixtures = _folder, Patches = _folder });
        _client = new HttpClient(new SocketsHttpHandler { AllowAutoRedirect = false }) { BaseAddress = new Uri(_server.Address), Timeout = TimeSpan.FromSeconds(20) };
    }

    public void Dispose()
    {
        _client.Dispose();
        _server.Dispose();
        Directory.Delete(_folder, true);
    }

    private void Fixture(string name, string text)
    {
        var file = Path.Combine(_folder, name);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }

    /// <summary>Signs in and asks from now on as the game does.</summary>
    private void ComeIn()
    {
        var key = _server.SignIn();
        _client.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Token", key.Token);
        _client.DefaultRequestHeaders.Add("OpenId", key.OpenId);
        _client.DefaultRequestHeaders.Add("WorldId", "1");
        _client.DefaultRequestHeaders.Accept.ParseAdd("application/wireformat");
    }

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
        Assert.Equal(message.Descriptor.FullName, response.Message.Type);
        message.MergeFrom(response.Message.Data);
        return message;
    }

    [Theory]
    [InlineData("GET", "/zvk/mail/", "ApiMail.get")]
    [InlineData("PATCH", "/zvk/mail/5/", "ApiMail.result")]
    [InlineData("GET", "/baseinfo", "ApiPlayerBaseInfo.result")]
    [InlineData("POST", "/zvk/chat/", "NoneResponse")]
    [InlineData("GET", "/zvk/task/activepoint/", "ApiTaskActivePoint.result")]
    [InlineData("GET", "/Dir/", "ReqDir.result")]
    public async Task A_route_without_a_fixture_answers_as_the_schema_says(string verb, string path, string type)
    {
        ComeIn();
        Assert.Equal(type, (await Ask(path, new HttpMethod(verb))).Message.Type);
    }
}
