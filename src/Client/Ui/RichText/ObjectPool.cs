using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.RichText;

// Pools for the short-lived objects of a layout, so that the next one allocates nothing.
public sealed partial class UIHtmlLabel
{
    public delegate void ObjectPoolHandler(PoolableObject lent);

    /// <summary>An object of an <see cref="ObjectPool{T}"/>. Disposing it returns it to the pool; a second time does nothing.</summary>
    public abstract class PoolableObject : IDisposable
    {
        private ObjectPoolHandler? _handler;

        ~PoolableObject()
        {
            if (_handler is not null)
                Log.Warning($"Poolable object is not disposed: {GetType().Name}");
        }

        public virtual void Dispose() => _handler?.Invoke(this);

        /// <summary>Resets the object to the state of a new one.</summary>
        public abstract void OnAcquire();

        /// <summary>Drops the references that the object holds.</summary>
        public abstract void OnRelease();

        internal void SetPoolHandler(ObjectPoolHandler? handler) => _handler = handler;
    }

    /// <summary>The unused objects of one class. Whenever none is left, it creates as many as it has created so far.</summary>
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
