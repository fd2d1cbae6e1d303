using System.ComponentModel;
using System.Diagnostics;
using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// Small tools for the authors of content. The game itself calls none of them, and downloaded scripts can't. File names are relative to
/// the folder of the content that came with the program.
/// </summary>
public static class UtilityTools
{
    private const int KeyRange = 251;

    public static string[] GetCategories() => [];

    /// <summary>Tests whether a picture can be encoded as PNG and decoded again.</summary>
    public static void ConvertPNG(Texture pic)
    {
        if (pic.Picture is { } picture)
            Texture.Decode(picture.EncodePng());
    }

    /// <summary>Decodes a picture from Base64; an empty one when the text holds none.</summary>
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
            // If nobody read its output, the program would block as soon as the pipe is full.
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

    /// <summary>Returns that many different random numbers, each followed by a comma.</summary>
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

    /// <summary>Creates a picture of random pixels. With a file name, it is also written as a PNG to the persistent folder.</summary>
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

    // Does nothing: there is no page to read.
    public static void GetWebData() { }

    /// <summary>Logs the names of the content's files. The path has no effect.</summary>
    public static void ForeachFile(string path)
    {
        foreach (var file in Directory.EnumerateFiles(Folders.BuiltIn))
            GameDebug.Log("Tools", file);
    }

    public static string ReadFile(string fileName) => File.ReadAllText(PathOf(fileName));

    /// <summary>Reads lines of the form "key=value". If a key occurs twice, the first line counts.</summary>
    public static Dictionary<string, string> ReadIniFile(string fileName)
    {
        var values = new Dictionary<string, string>();
        foreach (var line in File.ReadLines(PathOf(fileName)))
        {
            if (line.IndexOf('=') is >= 0 and var separator)
                values.TryAdd(line[..separator], line[(separator + 1)..]);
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

    /// <summary>Whether all characters are digits, of any writing system, or other number signs such as "½".</summary>
    public static bool IsInterger(string? str) => !string.IsNullOrEmpty(str) && str.All(char.IsNumber);

    public static bool IsIntergerOrLetter(string content) => content != "" && content.All(char.IsAsciiLetterOrDigit);

    private static byte[] Scramble(byte[] bytes, int key, byte mask) => Array.ConvertAll(bytes, part => (byte)(key % KeyRange ^ mask ^ part));

    private static string PathOf(string fileName) => $"{Folders.BuiltIn}/{fileName}";
}
