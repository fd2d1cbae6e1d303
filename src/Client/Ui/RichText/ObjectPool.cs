using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.RichText;

// What a layout needs for a moment is lent out and comes back, so that the next one makes no garbage.
public sealed partial class UIHtmlLabel
{
    public delegate void ObjectPoolHandler(PoolableObject lent);

    /// <summary>Something that an <see cref="ObjectPool{T}"/> lends out. Disposing it gives it back; a second time does nothing.</summary>
    public abstract class PoolableObject : IDisposable
    {
        private ObjectPoolHandler? _handler;

        ~PoolableObject()
        {
            if (_handler is not null)
                Log.Warning($"Poolable object is not disposed: {GetType().Name}");
        }

        public virtual void Dispose() => _handler?.Invoke(this);

        /// <summary>Brings it to the state of a new one.</summary>
        public abstract void OnAcquire();

        /// <summary>Lets go of what it holds.</summary>
        public abstract void OnRelease();

        internal void SetPoolHandler(ObjectPoolHandler? handler) => _handler = handler;
    }

    /// <summary>The idle objects of one class, the longest idle first. Whenever it runs dry it makes twice as many as before.</summary>
    public sealed class ObjectPool<T> where T : PoolableObject, new()
    {
        private const int FirstCapacity = 16;

        private static readonly ObjectPool<T> _instance = new(FirstCapacity);

        private readonly Queue<T> _idle = new();
        private readonly ObjectPoolHandler _return;
        private int _capacity;

        public ObjectPool(int capacity)
        {
            _return = ReturnObject;
            _capacity = Math.Max(1, capacity);
            Fill();
        }

        public int Count => _idle.Count;

        public static T Acquire() => _instance.AcquireInternal();

        public T AcquireInternal()
        {
            if (_idle.Count == 0)
            {
                Fill();
                _capacity *= 2;
            }
            var lent = _idle.Dequeue();
            lent.SetPoolHandler(_return);
            lent.OnAcquire();
            return lent;
        }

        private void Fill()
        {
            for (var i = 0; i < _capacity; i++)
                _idle.Enqueue(new T());
        }

        private void ReturnObject(PoolableObject lent)
        {
            lent.SetPoolHandler(null);
            lent.OnRelease();
            _idle.Enqueue((T)lent);
        }
    }
}
