using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>All small signs of a minimap as one picture: one atlas, one mesh, one draw call.</summary>
[ForScripts]
public sealed class GMinimapImage() : GImage(new MinimapImage())
{
    /// <summary>
    /// Four corners for each sign: upper left, upper right, lower left, lower right as its atlas has them. Later signs lie
    /// above earlier ones. Whoever changes the list marks the mesh as dirty.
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

    /// <summary>One corner of a sign.</summary>
    public sealed class MeshInfo : ObjectPoolItem<MeshInfo>
    {
        /// <summary>The sign's middle.</summary>
        public Vector2 pos { get; private set; }

        public Vector3 vert { get; private set; }

        public Vector2 uv { get; private set; }

        /// <summary>Signs of higher ones lie above.</summary>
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
