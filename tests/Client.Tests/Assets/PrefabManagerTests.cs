/*
 * Checks how PrefabManager hands out, takes back and destroys pooled scene objects, both those
 * made from a prefab and empty ones. Objects go out through GetPrefab or PopEmptyGameObject and
 * come back through Push or PushEmptyGameObject. The pool gives out the object returned last, and
 * several checks depend on that order.
 */
using System.Numerics;
using Engine.Scenes;

namespace Game.Tests;

public sealed class PrefabManagerTests
{
    [Fact]
    public void PooledSceneObjects_AreReused() => FreshClient.Run(static () =>
    {
        AssetFolders.Start(("effect/1000:effect/1000/rain.prefab", """{ "Name": "rain", "Components": { "Camera": {} } }"""));
        var manager = new PrefabManager();
        var prefabs = Enumerable.Range(0, 12).Select(_ => manager.GetPrefab("Effect/1000/Rain.prefab")).ToArray();
        Assert.All(prefabs, gameObject => Assert.NotNull(gameObject.Get<Camera>()));
        prefabs[10].Transform.LocalPosition = Vector3.One;
        foreach (var gameObject in prefabs)
            manager.Push(gameObject);
        // Of the twelve returned objects, those with the indexes 0 to 10 stay in the pool, and the
        // last is destroyed.
        const int MaxPooled = 11;
        Assert.Equal(MaxPooled, prefabs.Count(gameObject => gameObject.Alive));
        Assert.Equal(MaxPooled, manager.PrefabPool.Transform.Children.Count);

        manager.Push(prefabs[10]);
        Assert.Contains("returned to its pool twice", Assert.Single(Headless.Errors));
        // The second return was only logged, so this object is in the pool once. It comes out
        // first and with its position reset from One to Zero.
        Assert.Same(prefabs[10], manager.GetPrefab("Effect/1000/Rain.prefab", out bool success));
        Assert.True(success);
        Assert.Equal(Vector3.Zero, prefabs[10].Transform.LocalPosition);
        // This is the next object in the pool. Once it is destroyed, the manager must not hand it
        // out, but give an object from outside the array.
        prefabs[9].DestroyNow();
        Assert.DoesNotContain(manager.GetPrefab("Effect/1000/Rain.prefab"), prefabs);

        // Only idle objects are destroyed. The one in use still has the pool as its parent.
        manager.Destroy();
        Assert.Equal([prefabs[10].Transform], manager.PrefabPool.Transform.Children);
    });

    [Fact]
    public void MissingTemplate_ReturnsAnEmptyObject() => FreshClient.Run(static () =>
    {
        AssetFolders.Start();
        var manager = new PrefabManager();
        // Without the out parameter, a missing template gives an empty object with the path as its
        // name; with it, the result is null.
        Assert.Equal("none.prefab", manager.GetPrefab("none.prefab").Name);
        Assert.Null(manager.GetPrefab("none.prefab", out bool success));
        Assert.False(success);

        var root = manager.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.JRENDER_ROOT);
        Assert.Equal("JRENDER_ROOT", root.Name);
        root.Layer = 5;
        // Returned as another type than it was taken: the type given here decides which pool gets
        // it, and taking it out again resets its name and layer.
        manager.PushEmptyGameObject(root, PrefabManager.GAMEOBJECT_TYPE.DEFAULT_EMPTY);
        Assert.Same(manager.PrefabPool.Transform, root.Transform.Parent);
        Assert.Same(root, manager.PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE.DEFAULT_EMPTY));
        Assert.Equal(("DEFAULT_EMPTY", 0), (root.Name, root.Layer));
    });
}
