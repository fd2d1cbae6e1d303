using System.ComponentModel;
using System.Diagnostics;
using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// Small tools for people who make content at a desk; the game itself calls none, and downloaded scripts can't. File names are below the folder of the
/// content that came with the program.
/// </summary>
public static class UtilityTools
{
    private const int KeyRange = 251;

    public static string[] GetCategories() => [];

    /// <summary>Tries whether a picture survives its way through a PNG file.</summary>
    public static void ConvertPNG(Texture pic)
    {
        if (pic.Picture is { } picture)
            Texture.Decode(picture.EncodePng());
    }

    /// <summary>An empty picture when the text holds none.</summary>
    public static Texture BttetoPic(string base64) => Texture.Decode(Convert.FromBase64String(base64)) ?? new Texture(200, 200, "");

    public static void CallCMD()
    {
        if (OperatingSystem.IsWindows())
            Process.Start("C://Windows/System32/cmd.exe");
    }

    public static void CallDirectory(string directory)
    {
        if (OperatingSystem.IsWindows())
            Process.Start("explorer.exe", directory);
    }

    /// <summary>Runs a program to its end. False when it can't be started.</summary>
    public static bool StartProcess(string filename, string args)
    {
        var start = new ProcessStartInfo(filename, args) { UseShellExecute = false, RedirectStandardOutput = true, RedirectStandardError = true };
        try
        {
            using var process = Process.Start(start)!;
            // A program whose output nobody reads stops as soon as the pipe is full.
            process.OutputDataReceived += static (_, _) => { };
            process.ErrorDataReceived += static (_, _) => { };
            process.BeginOutputReadLine();
            process.BeginErrorReadLine();
            process.WaitForExit();
            return true;
        }
        catch (Exception error) when (error is Win32Exception or InvalidOperationException or IOException)
        {
            return false;
        }
    }

    /// <summary>So many different numbers, each with a comma behind it.</summary>
    public static string GetDifRandom(int count)
    {
        var text = new StringBuilder();
        var drawn = new HashSet<int>();
        while (drawn.Count < count)
        {
            var number = Chance.Below(int.MaxValue);
            if (drawn.Add(number))
                text.Append(number).Append(',');
        }
        return text.ToString();
    }

    /// <summary>With a file name it's also written as a PNG into the folder that lasts.</summary>
    public static Texture GetNoiseTexture(int size, string fileName = "")
    {
        var picture = new Picture(size, size);
        foreach (ref var pixel in picture.Pixels.AsSpan())
        {
            var level = (byte)Chance.Below(256);
            pixel = new(level, level, level, level);
        }
        if (fileName != "")
            File.WriteAllBytes(Path.Combine(Folders.Persistent, $"{fileName}.png"), picture.EncodePng());
        return new Texture(picture);
    }

    // There is no page for it to read.
    public static void GetWebData() { }

    /// <summary>Names the content's files in debug lines, whatever the path.</summary>
    public static void ForeachFile(string path)
    {
        foreach (var file in Directory.EnumerateFiles(Folders.BuiltIn))
            GameDebug.Log("Tools", file);
    }

    public static string ReadFile(string fileName) => File.ReadAllText(PathOf(fileName));

    /// <summary>Lines "key=value". The first line of a key counts.</summary>
    public static Dictionary<string, string> ReadIniFile(string fileName)
    {
        var values = new Dictionary<string, string>();
        foreach (var line in File.ReadLines(PathOf(fileName)))
        {
            if (line.IndexOf('=') is >= 0 and var sign)
                values.TryAdd(line[..sign], line[(sign + 1)..]);
        }
        return values;
    }

    /// <summary>Empty when there is no such file.</summary>
    public static string GetTextFromFile(string fileName) => File.Exists(PathOf(fileName)) ? File.ReadAllText(PathOf(fileName)) : "";

    public static void WriteTextToFile(string fileName, string sData)
    {
        var path = PathOf(fileName);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, sData);
    }

    /// <summary>Scrambles text so that it can't be read at a glance. This protects nothing.</summary>
    public static string EncryptString(int iKey, string sData)
    {
        var mask = (byte)Random.Shared.Next(256);
        return Convert.ToHexStringLower([.. Scramble(Encoding.UTF8.GetBytes(sData), iKey, mask), mask]);
    }

    /// <exception cref="FormatException">The text was not made by <see cref="EncryptString"/>.</exception>
    public static string DecryptString(int iKey, string sData)
    {
        var bytes = Convert.FromHexString(sData);
        return bytes.Length > 0 ? Encoding.UTF8.GetString(Scramble(bytes[..^1], iKey, bytes[^1])) : throw new FormatException("An empty text was never scrambled");
    }

    public static string[] GetLines(string sData) => sData.Split('\n');

    public static string[] GetFields(string sData) => sData.Split('=');

    public static bool HasChinese(string content) => content.AsSpan().ContainsAnyInRange('\u4e00', '\u9fa5');

    /// <summary>Digits of any script, and other signs that stand for numbers.</summary>
    public static bool IsInterger(string? str) => !string.IsNullOrEmpty(str) && str.All(char.IsNumber);

    public static bool IsIntergerOrLetter(string content) => content != "" && content.All(char.IsAsciiLetterOrDigit);

    private static byte[] Scramble(byte[] bytes, int key, byte mask) => Array.ConvertAll(bytes, part => (byte)(key % KeyRange ^ mask ^ part));

    private static string PathOf(string fileName) => $"{Folders.BuiltIn}/{fileName}";
}
