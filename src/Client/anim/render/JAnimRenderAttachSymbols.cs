using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Attaches an object to a symbol of its parent's animation, such as a tool to a hand.</summary>
public sealed class JAnimRenderAttachSymbols : Component
{
    /// <summary>The name of the child object that shows the figure.</summary>
    internal const string FigureName = "prefabRoot";

    string symbols = "";

    /// <summary>The distance from the symbol's pivot in world units.</summary>
    public Vector3 mOffset;

    /// <summary>Whether the attached renderer copies its parent's facing.</summary>
    public bool mUpdateFaceDir;

    /// <summary>The renderer of the attached object, if it has one.</summary>
    public JAnimRender? jRender;

    /// <summary>The symbol's name. Without one, the object stays next to its parent. Setting an empty name keeps the old one.</summary>
    public string Symbols
    {
        get => symbols;
        set
        {
            if (value.Length > 0)
                symbols = value;
            mSymbolsHash = UtilHash.Hash(symbols);
            Transform.Parent?.Object.Get<JAnimRender>()?.AttachSymbolsUpdate();
        }
    }

    public uint mSymbolsHash { get; private set; }

    /// <summary>Attaches another object to a symbol of a figure.</summary>
    /// <param name="avatar">The figure or its parent.</param>
    public static void Attach(SceneObject attached, SceneObject avatar, string symbol, Vector3 offset)
    {
        var figure = FigureOf(avatar);
        attached.Transform.SetParent(Follow(figure, name: symbol, symbol, offset).Transform, keepWorldPlace: false);
        attached.Transform.Reset();
        figure.Get<JAnimRender>()?.UpdateAttachSymbols();
    }

    /// <summary>Finds or creates the object with this name that follows a symbol.</summary>
    public static JAnimRenderAttachSymbols Follow(SceneObject figure, string name, string symbol, Vector3 offset)
    {
        var holder = figure.Transform.Find(name)?.Object ?? new SceneObject(name, figure.Transform) { Layer = figure.Layer };
        var follower = holder.GetOrAdd<JAnimRenderAttachSymbols>();
        follower.mOffset = offset;
        follower.Symbols = symbol;
        follower.Enabled = true;
        return follower;
    }

    /// <summary>The object's child with the figure, or the object itself.</summary>
    public static SceneObject FigureOf(SceneObject avatar) => avatar.Transform.Find(FigureName)?.Object ?? avatar;

    public void Clear()
    {
        symbols = "";
        mSymbolsHash = 0;
        mOffset = Vector3.Zero;
        jRender = null;
        mUpdateFaceDir = false;
    }
}
