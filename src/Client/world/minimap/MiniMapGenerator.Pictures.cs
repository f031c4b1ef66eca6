using System.Numerics;
using Engine;
using Engine.Ui;

namespace Game;

/// <summary>All static icons as one mesh. Even thousands of icons cost no time until one of them changes.</summary>
public partial class MiniMapGenerator
{
    const string Package = "MiniMap";

    /// <summary>Outdated icons within this distance from the player are removed. In hundredths of a world unit.</summary>
    const int CleanUpRadius = 1000;

    /// <summary>Half of an icon's size, in tiles.</summary>
    const float HalfSize = 0.75f;

    const int Corners = 4;

    /// <summary>Four corners for each icon, in drawing order.</summary>
    readonly LinkedList<GMinimapImage.MeshInfo> customMeshInfoList = [];

    /// <summary>The first corner of the first icon with each priority.</summary>
    readonly Dictionary<int, LinkedListNode<GMinimapImage.MeshInfo>> layerImages = [];

    /// <summary>All static icons, by position.</summary>
    readonly Dictionary<GridPoint, NormalIconInfo> iconImages = [];

    /// <summary>The positions of the icons with an id.</summary>
    readonly Dictionary<int, GridPoint> iconImagesById = [];

    /// <summary>
    /// The positions of icons without an id, by squares whose sides have the length <see cref="CleanUpRadius"/>. Each step of the
    /// player looks up those nearby.
    /// </summary>
    readonly Dictionary<GridPoint, HashSet<GridPoint>> positionsWithoutId = [];

    GMinimapImage? normalImg;
    UITexture? atlas;

    /// <summary>All static icons of the map in one image. A window adds it above the land, and disposes it when it closes.</summary>
    public GMinimapImage NormalIconImage => normalImg is { Disposed: false } ? normalImg : normalImg = new GMinimapImage
    {
        Size = new Vector2(MapSide),
        Texture = atlas,
        customMeshInfo = customMeshInfoList,
        Touchable = false,
    };

    /// <summary>Adds a static icon. It replaces the icon with the same id, and the one at the same position.</summary>
    public void AddNormalIcon(GridPoint position, int id, string iconName, int priority)
    {
        RemoveNormalIconById(id);
        RemoveNormalIcon(position);
        if (FindTexture(iconName) is not { } picture)
        {
            Log.Error("图标资源不存在：" + iconName); // "The icon's image doesn't exist"
            return;
        }
        NormalIconImage.Texture = atlas = picture.Whole;
        var above = FirstAbove(priority);
        LinkedListNode<GMinimapImage.MeshInfo>? first = null;
        var middle = WorldPos2MiniInt100(position);
        ReadOnlySpan<Vector2> ends = [Vector2.Zero, Vector2.UnitX, Vector2.UnitY, Vector2.One];
        for (int i = 0; i < Corners; i++)
        {
            var uv = picture.UvAt(picture.Content.Position + ends[i] * picture.Content.Size);
            var corner = ObjectPool<GMinimapImage.MeshInfo>.New();
            corner.SetArgs(middle, x: 0, y: 0, uv.X, uv.Y, priority);
            var node = above == null ? customMeshInfoList.AddLast(corner) : customMeshInfoList.AddBefore(above, corner);
            first ??= node;
        }
        Turn(first!, Rotation);
        layerImages.TryAdd(priority, first!);
        iconImages[position] = new NormalIconInfo(id, first!);
        if (id != 0)
            iconImagesById[id] = position;
        else if (positionsWithoutId.TryGetValue(SquareOf(position), out var places))
            places.Add(position);
        else
            positionsWithoutId[SquareOf(position)] = [position];
        RefreshIconImage();
    }

    public bool RemoveNormalIconById(int id) => iconImagesById.TryGetValue(id, out var position) && RemoveNormalIcon(position);

    public bool RemoveNormalIcon(GridPoint position)
    {
        if (!iconImages.Remove(position, out var icon))
            return false;
        if (icon.Id != 0)
            iconImagesById.Remove(icon.Id);
        else
            positionsWithoutId[SquareOf(position)].Remove(position);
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

    /// <summary>Removes icons without an id near the player. The server's list, from which they come, can be outdated.</summary>
    void RemoveNormalIconsAround(GridPoint position)
    {
        var middle = SquareOf(position);
        for (int i = -1; i <= 1; i++)
        {
            for (int j = -1; j <= 1; j++)
            {
                if (!positionsWithoutId.TryGetValue(new GridPoint(middle.x + i, middle.y + j), out var places))
                    continue;
                foreach (var at in places)
                {
                    long x = at.x - position.x;
                    long z = at.y - position.y;
                    if (x * x + z * z <= CleanUpRadius * CleanUpRadius)
                        RemoveNormalIcon(at);
                }
            }
        }
    }

    static GridPoint SquareOf(GridPoint position) => new(position.x / CleanUpRadius, position.y / CleanUpRadius);

    /// <summary>The corner before which an icon of that priority belongs, or null for the end of the list.</summary>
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

    /// <summary>Keeps the icons upright while the map turns with the camera.</summary>
    void OnMinimapRotate(float angle)
    {
        for (var icon = customMeshInfoList.First; icon != null; icon = Next(icon))
            Turn(icon, angle);
        RefreshIconImage();
    }

    void Turn(LinkedListNode<GMinimapImage.MeshInfo> icon, float angle)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(angle));
        float a = m_tilehight * HalfSize * cos;
        float b = m_tilehight * HalfSize * sin;
        ReadOnlySpan<Vector2> offsets = [new(-a - b, a - b), new(a - b, a + b), new(-a + b, -a - b), new(a + b, -a + b)];
        var corner = icon;
        foreach (var offset in offsets)
        {
            var position = corner!.Value.pos + offset;
            corner.Value.SetVert(position.X, position.Y);
            corner = corner.Next;
        }
    }

    void DisposeNormalIconImage()
    {
        foreach (var corner in customMeshInfoList)
            ObjectPool<GMinimapImage.MeshInfo>.Delete(corner);
        customMeshInfoList.Clear();
        layerImages.Clear();
        positionsWithoutId.Clear();
        iconImages.Clear();
        iconImagesById.Clear();
        RefreshIconImage();
    }

    void RefreshIconImage() => normalImg?.DisplayObject.MarkMeshDirty();

    static LinkedListNode<GMinimapImage.MeshInfo>? Next(LinkedListNode<GMinimapImage.MeshInfo> icon) => icon.Next!.Next!.Next!.Next;

    static UITexture? FindTexture(string name)
    {
        const string ending = ".png";
        var item = UIPackage.GetItemByUrl($"ui://{Package}/{name}");
        if (item == null && name.EndsWith(ending, StringComparison.Ordinal))
            item = UIPackage.GetItemByUrl($"ui://{Package}/{name[..^ending.Length]}");
        return item?.Owner.LoadTexture(item);
    }

    readonly record struct NormalIconInfo(int Id, LinkedListNode<GMinimapImage.MeshInfo> First);
}
