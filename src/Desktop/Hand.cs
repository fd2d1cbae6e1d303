using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets.Events;

namespace Zvk.Desktop;

/// <summary>
/// Simulates what a player does: clicks on objects where they can be seen, and types. Objects are named by their path, as
/// "Login/Card/Enter", which may begin anywhere in the scene; "Label#2" is the second child of that name.
/// </summary>
public static class Hand
{
    /// <summary>Null if the object is there and nothing covers it, else the reason why a player can't click it.</summary>
    public static string? Look(string path) => Look(path, out _);

    /// <summary>Moves the mouse to the object and clicks. Returns null, or the reason why a player can't.</summary>
    public static string? Click(string path)
    {
        if (Look(path, out var pixel) is { } obstacle)
            return obstacle;
        if (pixel is null)
            return $"{path} can't be touched";
        InputFeed.MoveMouse(EventCamera.ToWindow(pixel.Value));
        InputFeed.Press(MouseButton.Left);
        InputFeed.Release(MouseButton.Left);
        return null;
    }

    /// <summary>
    /// Moves the mouse to a pixel, counted from the upper left. <paramref name="button"/> says what its left button does there: "down",
    /// "up", "click" or nothing.
    /// </summary>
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

    /// <summary>Presses or releases a key, by its name in <see cref="Key"/>. The action is "down", "up", or "" for both.</summary>
    public static string? Press(string name, string action)
    {
        if (!Enum.TryParse<Key>(name, ignoreCase: true, out var key) || int.TryParse(name, out _))
            return $"there is no key {name}";
        if (action is not ("" or "down" or "up"))
            return $"a key can't {action}";
        if (action != "up")
            InputFeed.Press(key);
        if (action != "down")
            InputFeed.Release(key);
        return null;
    }

    /// <summary>Types into the field that was clicked last.</summary>
    public static string? Type(string text)
    {
        if (!TextInput.IsActive)
            return "nothing is being written: click a field first";
        InputFeed.Type(text);
        return null;
    }

    /// <param name="pixel">The object's centre in pixels of the interface's picture; null if it has no area to click.</param>
    private static string? Look(string path, out Vector2? pixel)
    {
        pixel = null;
        if (Find(path) is not { } obj)
            return Missing(path);
        if (obj.Get<BoxCollider2D>() is not { } collider || EventCamera.current is not { camera: { } camera } events)
            return null;
        var point = camera.WorldToScreen(collider.Transform.ToWorld(new(collider.offset, 0)));
        pixel = new(point.X, point.Y);
        return events.Find(pixel.Value) is var hit && hit == obj ? EventCamera.IsReady(obj) ? null : $"{path} can't be clicked yet: its window is opening or closing"
            : hit is null ? $"{path} is out of sight" : $"{path} is covered by {PathOf(hit)}";
    }

    /// <summary>Says what is there instead: the children of the last object of the path that exists, or else the scene.</summary>
    private static string Missing(string path)
    {
        for (var end = path.LastIndexOf('/'); end > 0; end = path.LastIndexOf('/', end - 1))
        {
            if (Find(path[..end]) is { } parent)
                return $"there is no {path}: {path[..end]} has {string.Join(", ", parent.Children.Where(static child => child.Active).Select(static child => child.Name).Distinct().DefaultIfEmpty("nothing"))}";
        }
        return $"there is no {path} in {Scenes.Current}";
    }

    private static SceneObject? Find(string path) => Find(World.Roots, path.Split('/', 2));

    private static SceneObject? Find(IReadOnlyList<SceneObject> objects, string[] path)
    {
        foreach (var obj in objects)
        {
            if (!obj.ActiveInHierarchy)
                continue;
            if (obj.Name == path[0] && (path.Length == 1 ? obj : Below(obj, path[1])) is { ActiveInHierarchy: true } found)
                return found;
            if (Find(obj.Children, path) is { } below)
                return below;
        }
        return null;
    }

    private static SceneObject? Below(SceneObject obj, string path)
    {
        SceneObject? reached = obj;
        foreach (var step in path.Split('/'))
        {
            var (name, number) = step.Split('#') is [var first, var count] && int.TryParse(count, out var counted) ? (first, counted) : (step, 1);
            reached = reached?.Children.Where(child => child.Name == name).ElementAtOrDefault(number - 1);
        }
        return reached;
    }

    private static string PathOf(SceneObject obj) => obj.Parent is { } parent ? $"{PathOf(parent)}/{obj.Name}" : obj.Name;
}
