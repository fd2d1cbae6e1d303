/*
 * Holds a list and a text buffer that callers borrow through ObjectPool and give back by disposing
 * them. Both are emptied on release, not on acquire, so an idle list keeps no old items alive and
 * the next borrower starts with nothing in it. Clearing a list keeps its capacity, so refilling it
 * to the same length needs no new array.
 */
using System.Text;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>A list from an object pool. It doesn't dispose its items.</summary>
    public class PoolableList<T> : PoolableObject
    {
        public int Count => Items.Count;

        public List<T> Items { get; } = [];

        public T this[int index]
        {
            get => Items[index];
            set => Items[index] = value;
        }

        public void Add(T value) => Items.Add(value);

        public List<T>.Enumerator GetEnumerator() => Items.GetEnumerator();

        public override void OnAcquire() { }

        public override void OnRelease() => Items.Clear();

        /// <summary>"[first],[second]", for debugging.</summary>
        public override string ToString()
        {
            using var text = ObjectPool<PoolableStringBuilder>.Acquire();
            foreach (var item in Items)
            {
                // Each item adds at least its brackets, so only the first finds the buffer empty:
                // 1 and null give "[1],[null]".
                if (text.Builder.Length > 0)
                    text.Append(',');
                text.Append('[');
                text.Append(item?.ToString() ?? "null");
                text.Append(']');
            }
            // The string is made before the buffer goes back to its pool and is cleared.
            return text.ToString();
        }
    }

    public sealed class PoolableStringBuilder : PoolableObject
    {
        internal StringBuilder Builder { get; } = new();

        public static implicit operator StringBuilder(PoolableStringBuilder lent) => lent.Builder;

        public void Append(char c) => Builder.Append(c);

        public void Append(string s) => Builder.Append(s);

        public override void OnAcquire() { }

        public override void OnRelease() => Builder.Clear();

        public override string ToString() => Builder.ToString();
    }
}
