using System.Numerics;
using Engine;
using Engine.Ui;

namespace Game;

/// <summary>All signs of things that stand still, as one picture: thousands of them cost nothing while nothing changes.</summary>
public partial class MiniMapGenerator
{
    const string Package = "MiniMap";

    /// <summary>So far around him a player sees what is there, in hundredths.</summary>
    const int SightRadius = 1000;

    /// <summary>Of a tile, from the middle to the edge.</summary>
    const float HalfSize = 0.75f;

    const int Corners = 4;

    /// <summary>In the order in which they are drawn, four for each sign.</summary>
    readonly LinkedList<GMinimapImage.MeshInfo> customMeshInfoList = [];

    /// <summary>Where each priority begins among them.</summary>
    readonly Dictionary<int, LinkedListNode<GMinimapImage.MeshInfo>> layerImages = [];

    readonly Dictionary<GridPoint, NormalIconInfo> iconImages = [];
    readonly Dictionary<int, GridPoint> iconImagesById = [];

    /// <summary>
    /// Places of signs without a number, by squares as wide as a player sees: he looks for those near him with every step.
    /// </summary>
    readonly Dictionary<GridPoint, HashSet<GridPoint>> unnumbered = [];

    GMinimapImage? normalImg;
    UITexture? atlas;

    /// <summary>As large as the whole map; a window puts it over the land, and takes it along when it ends.</summary>
    public GMinimapImage NormalIconImage => normalImg is { Disposed: false } ? normalImg : normalImg = new GMinimapImage
    {
        Size = new Vector2(MapSide),
        Texture = atlas,
        customMeshInfo = customMeshInfoList,
        Touchable = false,
    };

    /// <summary>A thing has one sign at most, and so has a place.</summary>
    public void AddNormalIcon(GridPoint place, int id, string iconName, int priority)
    {
        RemoveNormalIconById(id);
        RemoveNormalIcon(place);
        if (PictureOf(iconName) is not { } picture)
        {
            Log.Error("图标资源不存在：" + iconName);
            return;
        }
        NormalIconImage.Texture = atlas = picture.Whole;
        var above = FirstAbove(priority);
        LinkedListNode<GMinimapImage.MeshInfo>? first = null;
        var middle = WorldPos2MiniInt100(place);
        ReadOnlySpan<Vector2> ends = [Vector2.Zero, Vector2.UnitX, Vector2.UnitY, Vector2.One];
        for (int i = 0; i < Corners; i++)
        {
            var uv = picture.UvAt(picture.Content.Position + ends[i] * picture.Content.Size);
            var corner = ObjectPool<GMinimapImage.MeshInfo>.New();
            corner.SetArgs(middle, 0, 0, uv.X, uv.Y, priority);
            var node = above == null ? customMeshInfoList.AddLast(corner) : customMeshInfoList.AddBefore(above, corner);
            first ??= node;
        }
        Turn(first!, Rotation);
        layerImages.TryAdd(priority, first!);
        iconImages[place] = new NormalIconInfo(id, first!);
        if (id != 0)
            iconImagesById[id] = place;
        else if (unnumbered.TryGetValue(SquareOf(place), out var places))
            places.Add(place);
        else
            unnumbered[SquareOf(place)] = [place];
        RefreshIconImage();
    }

    public bool RemoveNormalIconById(int id) => iconImagesById.TryGetValue(id, out var place) && RemoveNormalIcon(place);

    public bool RemoveNormalIcon(GridPoint place)
    {
        if (!iconImages.Remove(place, out var icon))
            return false;
        if (icon.Id != 0)
            iconImagesById.Remove(icon.Id);
        else
            unnumbered[SquareOf(place)].Remove(place);
        int priority = icon.First.Value.priority;
        if (layerImages[priority] == icon.First)
        {
            if (Next(icon.First) is { } following && following.Value.priority == priority)
                layerImages[priority] = following;
            else
                layerImages.Remove(priority);
        }
        var node = icon.First;
        for (int i = 0; i < Corners; i++)
        {
            var next = node!.Next;
            ObjectPool<GMinimapImage.MeshInfo>.Delete(node.Value);
            customMeshInfoList.Remove(node);
            node = next;
        }
        RefreshIconImage();
        return true;
    }

    /// <summary>Those without a number come from the server's lists of the whole world.</summary>
    void RemoveNormalIconsAround(GridPoint place)
    {
        var middle = SquareOf(place);
        for (int i = -1; i <= 1; i++)
        {
            for (int j = -1; j <= 1; j++)
            {
                if (!unnumbered.TryGetValue(new GridPoint(middle.x + i, middle.y + j), out var places))
                    continue;
                foreach (var at in places)
                {
                    long x = at.x - place.x;
                    long z = at.y - place.y;
                    if (x * x + z * z <= SightRadius * SightRadius)
                        RemoveNormalIcon(at);
                }
            }
        }
    }

    static GridPoint SquareOf(GridPoint place) => new(place.x / SightRadius, place.y / SightRadius);

    /// <summary>Before it a sign of that priority is drawn; none: after all others.</summary>
    LinkedListNode<GMinimapImage.MeshInfo>? FirstAbove(int priority)
    {
        LinkedListNode<GMinimapImage.MeshInfo>? lowest = null;
        foreach (var (layer, first) in layerImages)
        {
            if (layer > priority && (lowest == null || layer < lowest.Value.priority))
                lowest = first;
        }
        return lowest;
    }

    /// <summary>The map turns with the camera, and the signs on it stay upright.</summary>
    void OnMinimapRotate(float angle)
    {
        for (var sign = customMeshInfoList.First; sign != null; sign = Next(sign))
            Turn(sign, angle);
        RefreshIconImage();
    }

    void Turn(LinkedListNode<GMinimapImage.MeshInfo> sign, float angle)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(angle));
        float a = m_tilehight * HalfSize * cos;
        float b = m_tilehight * HalfSize * sin;
        ReadOnlySpan<Vector2> offsets = [new(-a - b, a - b), new(a - b, a + b), new(-a + b, -a - b), new(a + b, -a + b)];
        var corner = sign;
        foreach (var offset in offsets)
        {
            var place = corner!.Value.pos + offset;
            corner.Value.SetVert(place.X, place.Y);
            corner = corner.Next;
        }
    }

    void DisposeNormalIconImage()
    {
        foreach (var corner in customMeshInfoList)
            ObjectPool<GMinimapImage.MeshInfo>.Delete(corner);
        customMeshInfoList.Clear();
        layerImages.Clear();
        unnumbered.Clear();
        iconImages.Clear();
        iconImagesById.Clear();
        RefreshIconImage();
    }

    void RefreshIconImage() => normalImg?.DisplayObject.MarkMeshDirty();

    static LinkedListNode<GMinimapImage.MeshInfo>? Next(LinkedListNode<GMinimapImage.MeshInfo> sign) => sign.Next!.Next!.Next!.Next;

    static UITexture? PictureOf(string name)
    {
        const string ending = ".png";
        var item = UIPackage.GetItemByUrl($"ui://{Package}/{name}");
        if (item == null && name.EndsWith(ending, StringComparison.Ordinal))
            item = UIPackage.GetItemByUrl($"ui://{Package}/{name[..^ending.Length]}");
        return item?.Owner.LoadTexture(item);
    }

    readonly record struct NormalIconInfo(int Id, LinkedListNode<GMinimapImage.MeshInfo> First);
}
