using System.IO.Pipelines;
using Google.Protobuf;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>The persistent connections: lets clients in and hands what they send to their session.</summary>
internal sealed class Sessions(Accounts accounts, Fixtures fixtures)
{
    /// <summary>The most bytes of a request that brings a chat line. The game shows 300 letters at most.</summary>
    private const int LongestLine = 1500;

    private readonly List<Session> _all = [];
    private int _begun;

    public IReadOnlyList<Session> All
    {
        get
        {
            lock (_all)
                return [.. _all];
        }
    }

    /// <summary>Serves an upgraded connection until it closes.</summary>
    public async Task Run(string route, PipeReader reader, Connection connection, CancellationToken stop)
    {
        Session? session = null;
        var writing = connection.WriteAll(stop);
        var fragments = new MemoryStream();
        try
        {
            while (!writing.IsCompleted)
            {
                var frame = await Frame.Read(reader, stop);
                if (connection.Dead || frame.Kind == Frame.Pong)
                    continue;
                if (frame.Kind == Frame.Close)
                {
                    connection.Write(frame);
                    return;
                }
                if (frame.Kind == Frame.Ping)
                {
                    connection.Write(new Frame(Frame.Pong, frame.Payload));
                    continue;
                }

                fragments.Write(frame.Payload);
                if (fragments.Length > HttpRequest.Longest)
                    throw new InvalidDataException("A message without an end.");
                if (!frame.Final)
                    continue;
                var package = CsMessage.Parser.ParseFrom(fragments.ToArray());
                fragments.SetLength(0);
                if (package.Message is not { } message)
                    continue;
                if (message.Lz4)
                    package.Message = message = new Message { Type = message.Type, Data = ByteString.CopyFrom(Lz4.Unpack(message.Data.Span)) };

                if (session is null)
                {
                    session = LetIn(route, message, connection);
                }
                else if (session.Receive(connection, package))
                {
                    foreach (var push in fixtures.Pushes(message.Type))
                        session.Send(push);
                }
            }
        }
        finally
        {
            session?.Disconnect(connection);
            connection.End();
            await writing;
        }
    }

    /// <summary>
    /// Sends a chat line to every player on the push connection, the speaker too; a private one only to the speaker and the one spoken to.
    /// </summary>
    public HttpReply Say(HttpRequest request)
    {
        var line = (ApiChat)request.Read(ApiChat.Descriptor);
        if (line.Content == "")
            return HttpReply.Refusal(ErrorMessageBox.ErrorContentIsEmpty, 509);
        if (request.Body.Length > LongestLine)
            return HttpReply.Refusal(ErrorMessageBox.ErrorTextTooLong, 509);
        var speaker = request.Player;
        // All sessions share one message, since it waits there for everybody who is away.
        var message = Session.Wrap(new WorldMessage
        {
            Content = line.Content,
            Channel = line.Channel,
            SubChannelId = line.WorldSubChannel,
            SenderId = speaker,
            Sender = accounts.NameOf(speaker),
            Time = (uint)DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
            ShareTag = line.ShareTag,
            ShareParam = line.ShareParam,
        });
        foreach (var session in All.Where(session => session.Route == "push"))
        {
            if (line.Channel != (uint)EChatChannel.Private || session.OpenId == speaker || session.OpenId == line.TargetId)
                session.Send(message, Delivery.Whole);
        }
        return HttpReply.Record(request, new NoneResponse());
    }

    /// <summary>
    /// Finds or begins the session that a client asks for. Null when the client was kicked: its key isn't good, or its session is no longer
    /// here.
    /// </summary>
    private Session? LetIn(string route, Message message, Connection connection)
    {
        var connect = message.Type == CsConnect.Descriptor.Name ? CsConnect.Parser.ParseFrom(message.Data) : new CsConnect();
        if (!accounts.Knows(connect.OpenId, connect.Token))
        {
            connection.Write(Session.Control(new Kick { Reason = (int)ErrorMessageBox.ErrorKickReasonSessionVerifyFailed }));
            return null;
        }
        lock (_all)
        {
            _all.RemoveAll(static session => session.IsLost);
            var session = _all.Find(session => session.Id == connect.SessionId && session.OpenId == connect.OpenId && session.Route == route);
            if (session is null && connect.SessionId != 0)
            {
                connection.Write(Session.Control(new Kick { Reason = (int)ErrorMessageBox.ErrorKickReasonReconnectReject }));
                return null;
            }
            if (session is null)
            {
                // Each start of the game begins a session, and chat lines wait in all of them.
                if (_all.Count >= LoopbackServer.MostConnections && _all.Find(static session => session.IsAway) is { } oldest)
                    _all.Remove(oldest);
                _all.Add(session = new Session(++_begun, connect.OpenId, route));
            }
            session.Resume(connection, connect);
            return session;
        }
    }
}
