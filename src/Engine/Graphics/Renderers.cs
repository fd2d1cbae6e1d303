/*
 * Keeps renderers in a list sorted by InstanceId. Remove only notes that there may be gaps, and
 * the next read of All drops whatever is inactive by then.
 */
namespace Zvk.Engine.Graphics;

/// <summary>All active renderers, the oldest first.</summary>
internal static class Renderers
{
    private static readonly List<Renderer> _all = [];
    private static bool _gaps;

    public static ReadOnlySpan<Renderer> All
    {
        get
        {
            if (_gaps)
                _all.RemoveAll(static renderer => !renderer.IsActive);
            _gaps = false;
            // The span views the list itself, so it must not be used after an Add that changes the
            // list.
            return System.Runtime.InteropServices.CollectionsMarshal.AsSpan(_all);
        }
    }

    public static void Add(Renderer renderer)
    {
        if (_all.Count == 0 || _all[^1].InstanceId < renderer.InstanceId)
        {
            _all.Add(renderer);
            return;
        }
        var place = Find(renderer.InstanceId);
        // One that was switched off and on again since the last picture still has its place.
        if (_all[place] != renderer)
            _all.Insert(place, renderer);
    }

    public static void Remove(Renderer _) => _gaps = true;

    /// <summary>
    /// Binary search for the first id that isn't lower: among 3, 5, 9, id 6 gives index 2. Add has
    /// already handled ids above the last.
    /// </summary>
    private static int Find(int id)
    {
        var (low, high) = (0, _all.Count - 1);
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (_all[middle].InstanceId < id)
                low = middle + 1;
            else
                high = middle;
        }
        return low;
    }
}
