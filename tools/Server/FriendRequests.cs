using Zvk.Schema;

namespace Zvk.Server;

/// <summary>The requests of others who want to be the player's friends.</summary>
internal sealed class FriendRequests(Fixtures fixtures)
{
    /// <summary>POST /applylist/ accepts or declines the requests of one player, or of several.</summary>
    public HttpReply? Answer(HttpRequest request)
    {
        if (request.Method != "POST")
            return null;
        var body = (ApiRelationApplyList)request.Read(ApiRelationApplyList.Descriptor);
        var player = request.Player;
        var waiting = fixtures.Records(player, "applylist");
        var people = waiting.Cast<PlayerSummaryInfo>().Where(person => person.PlayerId == body.TargetId || body.TargetList.Contains(person.PlayerId)).ToArray();
        if (people is not [var first, ..])
            return HttpReply.Refusal(ErrorMessageBox.ErrorTargetPlayerNotFound, 509);
        waiting.RemoveAll(person => people.Contains(person));
        if (body.IsAgree)
            fixtures.Records(player, "friendlist").InsertRange(0, people);
        return HttpReply.Record(request, new ApiRelationApplyList.Types.post { Result = first });
    }
}
