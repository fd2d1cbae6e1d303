using System.Numerics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets.Events;

namespace Zvk.Desktop;

/// <summary>
/// Does what a player's hand does: touches things where they are seen, and writes. Things are named by their path, as
/// "Login/Card/Enter", which may begin anywhere in the scene; "Label#2" is the second child of that name.
/// </summary>
public static class Hand
{
    /// <summary>Null when the thing is there and nothing lies over it, else what is wrong.</summary>
    public static string? Look(string path) => Look(path, out _);

    /// <summary>Moves to the thing and clicks. Gives the reason when a player could not.</summary>
    public static string? Click(string path)
    {
        if (Look(path, out var place) is { } obstacle)
            return obstacle;
        if (place is null)
            return $"{path} can't be touched";
        InputFeed.MoveMouse(EventCamera.ToWindow(place.Value));
        InputFeed.Press(MouseButton.Left);
        InputFeed.Release(MouseButton.Left);
        return null;
    }

    /// <summary>Moves the mouse to a pixel, counted from the upper left; there its left button goes "down" or "up", or both with "click".</summary>
    public static string? Move(Vector2 pixel, string button)
    {
        if (button is not ("" or "down" or "up" or "click"))
            return $"a mouse can't {button}";
        InputFeed.MoveMouse(new(pixel.X, Screen.Height - pixel.Y));
        if (button is "down" or "click")
            InputFeed.Press(MouseButton.Left);
        if (button is "up" or "click")
            InputFeed.Release(MouseButton.Left);
        return null;
    }

    /// <summary>A key by its name in <see cref="Key"/>: goes "down" or "up", or both without a word.</summary>
    public static string? Press(string name, string way)
    {
        if (!Enum.TryParse<Key>(name, ignoreCase: true, out var key) || int.TryParse(name, out _))
            return $"there is no key {name}";
        if (way is not ("" or "down" or "up"))
            return $"a key can't {way}";
        if (way != "up")
            InputFeed.Press(key);
        if (way != "down")
            InputFeed.Release(key);
        return null;
    }

    /// <summary>Writes into the field that was clicked last.</summary>
    public static string? Type(string text)
    {
        if (!TextInput.IsActive)
            return "nothing is being written: click a field first";
        InputFeed.Type(text);
        return null;
    }

    /// <param name="place">Its middle in the interface's picture, if it can be touched at all.</param>
    private static string? Look(string path, out Vector2? place)
    {
        place = null;
        if (Find(path) is not { } thing)
            return $"there is no {path}";
        if (thing.Get<BoxCollider2D>() is not { } area || EventCamera.current is not { camera: { } eye } events)
            return null;
        var point = eye.WorldToScreen(area.Transform.ToWorld(new(area.offset, 0)));
        place = new(point.X, point.Y);
        return events.Find(place.Value) is var met && met == thing ? EventCamera.IsReady(thing) ? null : $"{path} is still on its way"
            : met is null ? $"{path} is out of sight" : $"{path} lies below {PathOf(met)}";
    }

    private static SceneObject? Find(string path) => Find(World.Roots, path.Split('/', 2));

    private static SceneObject? Find(IReadOnlyList<SceneObject> places, string[] path)
    {
        foreach (var place in places)
        {
            if (!place.ActiveInHierarchy)
                continue;
            if (place.Name == path[0] && (path.Length == 1 ? place : Below(place, path[1])) is { ActiveInHierarchy: true } found)
                return found;
            if (Find(place.Children, path) is { } below)
                return below;
        }
        return null;
    }

    private static SceneObject? Below(SceneObject place, string path)
    {
        SceneObject? reached = place;
        foreach (var step in path.Split('/'))
        {
            var (name, number) = step.Split('#') is [var first, var count] && int.TryParse(count, out var counted) ? (first, counted) : (step, 1);
            reached = reached?.Children.Where(child => child.Name == name).ElementAtOrDefault(number - 1);
        }
        return reached;
    }

    private static string PathOf(SceneObject thing) => thing.Parent is { } parent ? $"{PathOf(parent)}/{thing.Name}" : thing.Name;
}
