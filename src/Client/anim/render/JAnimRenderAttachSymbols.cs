using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Makes an object follow a symbol of the animation on its parent: a tool in a hand, a hat on a head.</summary>
public sealed class JAnimRenderAttachSymbols : Component
{
    /// <summary>What shows an object's figure is called so, and hangs below it.</summary>
    internal const string FigureName = "prefabRoot";

    string symbols = "";

    /// <summary>From the symbol's pivot, in units of the world.</summary>
    public Vector3 mOffset;

    /// <summary>Its own renderer turns with that of the parent.</summary>
    public bool mUpdateFaceDir;

    /// <summary>That of the attached object, if it has one.</summary>
    public JAnimRender? jRender;

    /// <summary>Without a name it stays beside the parent.</summary>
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

    /// <summary>Hangs something on a symbol of a figure, beside what hangs there already.</summary>
    /// <param name="avatar">The figure, or what has it below it.</param>
    public static void Hang(SceneObject attached, SceneObject avatar, string symbol, Vector3 offset)
    {
        var figure = FigureOf(avatar);
        attached.Transform.SetParent(Follow(figure, symbol, symbol, offset).Transform, keepWorldPlace: false);
        attached.Transform.Reset();
        figure.Get<JAnimRender>()?.UpdateAttachSymbols();
    }

    /// <summary>What follows a symbol of a figure under a name of its own. There is one for each name.</summary>
    public static JAnimRenderAttachSymbols Follow(SceneObject figure, string name, string symbol, Vector3 offset)
    {
        var holder = figure.Transform.Find(name)?.Object ?? new SceneObject(name, figure.Transform) { Layer = figure.Layer };
        var follower = holder.GetOrAdd<JAnimRenderAttachSymbols>();
        follower.mOffset = offset;
        follower.Symbols = symbol;
        follower.Enabled = true;
        return follower;
    }

    /// <summary>An object itself, or the figure that it has below it.</summary>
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
