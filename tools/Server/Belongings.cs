/*
 * Reads and changes how much a player has of a resource. Move starts from the amount that Held
 * finds; both look up things in the "item" records and other resources, through Purse, in the
 * "baseresource" reply.
 */
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>What players own: money, experience and things.</summary>
internal sealed class Belongings(Fixtures fixtures)
{
    /// <summary>
    /// Things are told apart by Id, other resources by Type alone. What has no entry counts as 0.
    /// </summary>
    public long Held(string player, STResource resource) => resource.Type == (uint)ResourceType.ResItem
        ? fixtures.Records(player, "item").Cast<STItem>().FirstOrDefault(item => item.Id == resource.Id)?.Count ?? 0
        : Purse(player).FirstOrDefault(money => money.Type == resource.Type)?.Count ?? 0;

    /// <summary>Gives the player a resource so many times; below 0 it is taken away. Returns how much there is now.</summary>
    public STResourceDynamic Move(string player, STResource resource, int times)
    {
        var change = resource.Count * times;
        // Held returns a long, so the sum can't wrap before it is capped: 2147483647 and 5 more
        // stay 2147483647.
        var held = (int)Math.Min(int.MaxValue, Held(player, resource) + change);
        if (resource.Type == (uint)ResourceType.ResItem)
        {
            var items = fixtures.Records(player, "item");
            items.RemoveAll(item => ((STItem)item).Id == resource.Id);
            // A used-up thing keeps no record, while money stays listed at 0. GotTime is renewed
            // even when some are taken away.
            if (held > 0)
                items.Add(new STItem { Id = resource.Id, Count = held, GotTime = (uint)DateTimeOffset.UtcNow.ToUnixTimeSeconds() });
        }
        else if (Purse(player).FirstOrDefault(money => money.Type == resource.Type) is { } money)
        {
            money.Count = held;
        }
        else
        {
            Purse(player).Add(new STResource { Type = resource.Type, Count = held });
        }
        return new STResourceDynamic { BaseRes = new STResource { Type = resource.Type, Id = resource.Id, Count = held, CountDelta = change } };
    }

    private IList<STResource> Purse(string player) => fixtures.Reply<ApiPlayerBaseResource.Types.result>(player, "baseresource")?.Result ?? [];
}
