using Zvk.Schema;

namespace Zvk.Server;

/// <summary>Who asked to be the player's friend, and who is.</summary>
internal sealed class Acquaintances(Fixtures fixtures)
{
    /// <summary>POST /applylist/ with one who asked: a friend from now on, or just gone.</summary>
    public HttpReply? Answer(HttpRequest request)
    {
        if (request.Method != "POST")
            return null;
        var asked = (ApiRelationApplyList)request.Read(ApiRelationApplyList.Descriptor);
        var player = request.Header("openid");
        var waiting = fixtures.Records(player, "applylist");
        if (waiting.Find(one => ((PlayerSummaryInfo)one).PlayerId == asked.TargetId) is not PlayerSummaryInfo person)
            return HttpReply.Refusal(ErrorMessageBox.ErrorTargetPlayerNotFound, 509);
        waiting.Remove(person);
        if (asked.IsAgree)
            fixtures.Records(player, "friendlist").Insert(0, person);
        return HttpReply.Record(request, new ApiRelationApplyList.Types.post { Result = person });
    }
}
