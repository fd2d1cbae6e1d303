using System.Runtime.InteropServices;
using NVorbis;

namespace Zvk.Engine.Audio;

/// <summary>Reads the samples of a sound in order. Only one thread at a time may use it.</summary>
internal abstract class SampleReader : IDisposable
{
    /// <summary>Returns the number of samples read; 0 at the end.</summary>
    public abstract int Read(Span<float> samples);

    public virtual void Dispose() { }
}

internal sealed class MemoryReader(float[] samples, int next) : SampleReader
{
    private int _next = Math.Clamp(next, 0, samples.Length);

    public override int Read(Span<float> into)
    {
        var count = Math.Min(into.Length, samples.Length - _next);
        samples.AsSpan(_next, count).CopyTo(into);
        _next += count;
        return count;
    }
}

/// <summary>Reads exactly <paramref name="left"/> samples: those of another reader, and silence after its end.</summary>
internal sealed class FittedReader(SampleReader? reader, long left) : SampleReader
{
    public override int Read(Span<float> samples)
    {
        var wanted = samples[..(int)Math.Clamp(left, 0, samples.Length)];
        var count = reader?.Read(wanted) ?? 0;
        if (count == 0)
        {
            wanted.Clear();
            count = wanted.Length;
        }
        left -= count;
        return count;
    }

    public override void Dispose() => reader?.Dispose();
}

/// <summary>Decodes while it is read, some 200 times faster than the sound plays.</summary>
internal sealed class OggReader : SampleReader
{
    private readonly VorbisReader _vorbis;

    public OggReader(ReadOnlyMemory<byte> file, long firstFrame)
    {
        var bytes = MemoryMarshal.TryGetArray(file, out var array) ? array : file.ToArray();
        _vorbis = new(new Input(bytes), closeOnDispose: true);
        // The decoder can't seek into the last page of most files, so it reads that one from its beginning.
        var sought = Math.Clamp(OggFile.StartOfLastPage(file.Span) - 1, 0, firstFrame);
        // Not for the first frame: seeking back to it loses some frames in short files.
        if (sought > 0)
            _vorbis.SeekTo(sought);
        var skipped = new float[(firstFrame - sought) * _vorbis.Channels];
        for (int done = 0, more; (more = Read(skipped.AsSpan(done))) > 0; done += more) { }
    }

    public override int Read(Span<float> samples) => _vorbis.ReadSamples(samples[..(samples.Length / _vorbis.Channels * _vorbis.Channels)]);

    public override void Dispose() => _vorbis.Dispose();

    /// <summary>Throws if the decoder goes on reading at the end: in some damaged files it would look for the next page for ever.</summary>
    private sealed class Input(ArraySegment<byte> bytes) : MemoryStream(bytes.Array!, bytes.Offset, bytes.Count, writable: false)
    {
        private const int MostReadsAtEnd = 1000;

        private int _readsAtEnd;

        public override int Read(byte[] buffer, int offset, int count)
        {
            var read = base.Read(buffer, offset, count);
            _readsAtEnd = read > 0 ? 0 : _readsAtEnd + 1;
            return _readsAtEnd < MostReadsAtEnd ? read : throw new InvalidDataException("The sound is damaged");
        }
    }
}
