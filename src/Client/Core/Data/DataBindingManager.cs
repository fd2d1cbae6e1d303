using System.Globalization;
using System.Text.RegularExpressions;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Platform;

namespace Zvk.Client.Core.Data;

/// <summary>Owner of the data table that the whole game shares, scripts included.</summary>
public sealed partial class DataBindingManager : SingletonBehaviour<DataBindingManager>
{
    public DataBinding DefaultDataBinding { get; } = new();

    /// <summary>32 random hexadecimal digits.</summary>
    public static string GetNewGuid() => Guid.NewGuid().ToString("N");

    /// <summary>
    /// Removes slashes at both ends of a path, and replaces each "{key}" in it by the text of the value stored under that key.
    /// </summary>
    public static string PerformSubstitution(string target)
    {
        var path = target.Trim('/');
        if (!path.Contains('{'))
            return path;
        foreach (Match placeholder in Placeholder().Matches(target))
        {
            var value = Convert.ToString(Instance?.GetData(placeholder.Groups["path"].Value), CultureInfo.InvariantCulture);
            if (string.IsNullOrEmpty(value))
                Log.Error($"databinding {placeholder.Value} in path {target} is empty or undefined.");
            else
                path = path.Replace(placeholder.Value, value, StringComparison.Ordinal);
        }
        return path;
    }

    [GeneratedRegex(@"\{(?<path>[^}]+)\}")]
    private static partial Regex Placeholder();
}
