using Zvk.Schema;

namespace Zvk.Server;

/// <summary>Players who have asked to be somebody's friend, and the answers they get.</summary>
internal sealed class FriendRequests(Fixtures fixtures)
{
    /// <summary>POST /applylist/ with one who asked, or several: friends from now on, or just gone.</summary>
    public HttpReply? Answer(HttpRequest request)
    {
        if (request.Method != "POST")
            return null;
        var asked = (ApiRelationApplyList)request.Read(ApiRelationApplyList.Descriptor);
        var player = request.Header("openid");
        var waiting = fixtures.Records(player, "applylist");
        var people = waiting.Cast<PlayerSummaryInfo>().Where(one => one.PlayerId == asked.TargetId || asked.TargetList.Contains(one.PlayerId)).ToArray();
        if (people is not [var first, ..])
            return HttpReply.Refusal(ErrorMessageBox.ErrorTargetPlayerNotFound, 509);
        waiting.RemoveAll(one => people.Contains(one));
        if (asked.IsAgree)
            fixtures.Records(player, "friendlist").InsertRange(0, people);
        return HttpReply.Record(request, new ApiRelationApplyList.Types.post { Result = first });
    }
}
