namespace Zvk.Client.Core.Data;

/// <summary>One binding to the shared data table. Two are equal when path, method and target are.</summary>
public sealed record DataBindingContext(string Key, DataBindingCallback? Callback)
{
    public void Delete() => DataBindingManager.Instance?.DefaultDataBinding.Unbind(Key, Callback);
}
