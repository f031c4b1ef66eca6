using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>All icons of a minimap in a single image, so that they need only one draw call.</summary>
[ForScripts]
public sealed class GMinimapImage() : GImage(new MinimapImage())
{
    /// <summary>
    /// Four corners for each icon: upper left, upper right, lower left, lower right. Later icons cover earlier ones. After changing the
    /// list, the caller must mark the mesh as dirty.
    /// </summary>
    public LinkedList<MeshInfo>? customMeshInfo
    {
        get => ((MinimapImage)DisplayObject).Corners;
        set
        {
            ((MinimapImage)DisplayObject).Corners = value;
            DisplayObject.MarkMeshDirty();
        }
    }

    /// <summary>A corner of an icon.</summary>
    public sealed class MeshInfo : ObjectPoolItem<MeshInfo>
    {
        /// <summary>The center of the icon.</summary>
        public Vector2 pos { get; private set; }

        public Vector3 vert { get; private set; }

        public Vector2 uv { get; private set; }

        /// <summary><see cref="MiniMapGenerator"/> sorts the list by priority, so that icons with a higher one cover others.</summary>
        public int priority { get; private set; }

        public void SetArgs(Vector2 pos, float x, float y, float u, float v, int priority)
        {
            (this.pos, uv, this.priority) = (pos, new Vector2(u, v), priority);
            SetVert(x, y);
        }

        public void SetVert(float x, float y) => vert = new Vector3(x, y, 0);

        public override void poolRecycle()
        {
            priority = 0;
            base.poolRecycle();
        }
    }

    sealed class MinimapImage : ImageDisplay
    {
        public LinkedList<MeshInfo>? Corners { get; set; }

        protected override void FillMesh(Mesh into)
        {
            if (Corners == null)
                return;
            foreach (var corner in Corners)
                into.AddVertex(new Vector2(corner.vert.X, corner.vert.Y), Color.White, corner.uv);
            for (int first = 0; first + 4 <= Corners.Count; first += 4)
            {
                into.AddTriangle(first, first + 1, first + 2);
                into.AddTriangle(first + 3, first + 1, first + 2);
            }
        }
    }
}
