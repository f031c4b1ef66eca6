/*
 * Pins down the rules of the client's object pools: how many objects they keep, in which order
 * they hand them out, and what they do with duplicates, null and leftover contents. Most pools are
 * static and keep their objects between calls, so the tests use item types and names of their own
 * and recognise reused objects by reference.
 */
namespace Game.Tests;

public sealed class PoolTests
{
    [Fact]
    public void ObjectPool_KeepsAtMostAThousandObjects()
    {
        // One object more than the pool can hold. Each comes out with Taken at 1, so none was
        // handed out twice.
        var records = Enumerable.Range(0, 1001).Select(_ => ObjectPool<Record>.New()).ToList();
        Assert.All(records, record => Assert.Equal(1, record.Taken));
        foreach (var record in records)
            ObjectPool<Record>.Delete(record);
        Assert.Equal(1000, ObjectPool<Record>.StackCount);
        // The last object returned meets a full pool and is destroyed instead of stored. That
        // leaves records[999] on top of the stack, so it comes out first and records[998] second.
        Assert.True(records[1000].poolDestroyed());
        Assert.Same(records[999], ObjectPool<Record>.New());
        // The generic and non-generic pools share their objects.
        Assert.Same(records[998], ObjectPool.Pop(typeof(Record)));
        ObjectPool.Push(records[999]);
        Assert.Same(records[999], ObjectPool<Record>.New());
    }

    [Fact]
    public void ObjectReturnedTwice_IsPooledOnce()
    {
        var record = ObjectPool<PooledObject>.New();
        ObjectPool<PooledObject>.Delete(record);
        ObjectPool<PooledObject>.Delete(record);
        ObjectPool.Push(record);
        // Had a repeated return been stored, two takes in a row would yield the same object.
        Assert.NotSame(ObjectPool<PooledObject>.New(), ObjectPool<PooledObject>.New());
    }

    [Fact]
    public void PooledCollections_AreEmpty()
    {
        var list = GList<int>.New();
        list.Add(1);
        GList<int>.Delete(list);
        Assert.Same(list, GList<int>.New());
        Assert.Empty(list);

        var map = GDictionary<uint, bool>.New();
        map[1] = true;
        GDictionary<uint, bool>.Delete(map);
        Assert.Empty(GDictionary<uint, bool>.New());

        var texts = ListPool<string>.Get();
        texts.Add("a");
        ListPool<string>.Release(texts);
        Assert.Same(texts, ListPool<string>.Get());
        Assert.Empty(texts);
    }

    /// <summary>
    /// Lengths start at 4, even for size 0. An exact power of two such as 1024 stays as it is,
    /// while 1025 goes up to 2048.
    /// </summary>
    [Theory]
    [InlineData(0, 4), InlineData(4, 4), InlineData(5, 8), InlineData(1024, 1024), InlineData(1025, 2048)]
    public void PooledBuffer_HasTheNextPowerOfTwoAsLength(int size, int length) => Assert.Equal(length, MemPool.New(size).Length);

    [Fact]
    public void PoolOfResettableObjects_StartsFilled()
    {
        var pool = new StackPool<Resettable>(3);
        Assert.Equal(3, pool.Count);
        pool.Remove(null!); // removes any object
        // Two objects are left after the removal, so the third fetch has to create a fourth.
        var first = pool.Fetch();
        pool.Fetch();
        pool.Fetch();
        pool.Store(first);
        Assert.True(first.WasReset);
        Assert.Same(first, pool.Fetch());

        // 4 objects were created and 1 was stored; 4 were fetched.
        Assert.Equal("Current _poolCount:5 _outPoolCount:4", pool.ToString());
    }

    [Fact]
    public void ObjectsPooledByName_AreReusedInOrder()
    {
        Assert.Throws<InvalidOperationException>(() => XUIPoolHelper.GetObject("icon"));
        XUIPoolHelper.SetCreateCall("icon", () => "new");
        XUIPoolHelper.Recycle("icon", "a");
        // The null is dropped: the expected results go straight from "a" to "b", oldest first, and
        // the create call supplies a value only once both are used up.
        XUIPoolHelper.Recycle("icon", null);
        XUIPoolHelper.Recycle("icon", "b");
        Assert.Equal(["a", "b", "new"], Enumerable.Range(0, 3).Select(_ => XUIPoolHelper.GetObject("icon")));
    }

    sealed class Record : ObjectPoolItem<Record>
    {
        public int Taken { get; private set; }

        public override void poolInitial()
        {
            base.poolInitial();
            Taken++;
        }
    }

    sealed class PooledObject : ObjectPoolItem<PooledObject>;

    sealed class Resettable : IReset
    {
        public bool WasReset { get; private set; }

        public void Reset() => WasReset = true;
    }
}
