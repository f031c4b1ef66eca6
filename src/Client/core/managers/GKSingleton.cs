namespace Game;

/// <inheritdoc cref="Singleton{T}"/>
[NotReplaceable]
public class GKSingleton<T> : Singleton<T> where T : class, new();
