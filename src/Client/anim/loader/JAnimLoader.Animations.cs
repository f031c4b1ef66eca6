using Engine;

namespace Game;

public sealed partial class JAnimLoader
{
    const string AnimMark = "ANIM";

    /// <summary>The size of the bounding box in front of each frame's elements, which the client ignores.</summary>
    const int FrameBox = 16;

    /// <summary>The size of a frame without elements: its box and their number.</summary>
    const int MinFrameSize = FrameBox + 4;

    const int ElementSize = 40;

    /// <summary>The size of an animation without a name and without frames.</summary>
    const int MinAnimationSize = 16;

    /// <summary>Reads a complete animation file. Null if it is another kind of file.</summary>
    /// <param name="into">An existing instance to fill, or null.</param>
    /// <exception cref="InvalidDataException">The file is damaged.</exception>
    public static JAnims? LoadAnim(JAnimFileItem file, JAnims? into)
    {
        if (ReadFileHeader(file) is not { } header)
            return null;
        var anims = into ?? animCache.New();
        for (int i = 0; i < header.AnimationCount; i++)
        {
            var anim = SimplePool<JAnim>.New();
            anims.mAnims.Add(anim);
            anim.mName = file.ReadString();
            anim.mFacingMask = header.Version >= 2 ? file.ReadByte() : byte.MaxValue;
            anim.mRootSymbol = file.ReadUInt32();
            anim.mFrameRate = (int)file.ReadSingle();
            int frames = file.ReadCount(MinFrameSize);
            anim.mFrames.EnsureCapacity(frames);
            for (int frame = 0; frame < frames; frame++)
            {
                anim.mFrames.Add(SimplePool<JAnimFrame>.New());
                ReadFrame(file, header.Version, anim.mFrames[^1].elements);
            }
        }
        ReadHashList(file);
        return anims;
    }

    /// <summary>Reads which animations a file contains.</summary>
    /// <exception cref="InvalidDataException">The file is damaged.</exception>
    public static JAnimsDesc? LoadAnimDesc(JAnimFileItem file, JAnimsDesc? into)
    {
        if (ReadFileHeader(file) is not { } header)
            return null;
        var descriptions = into ?? new JAnimsDesc();
        for (int i = 0; i < header.AnimationCount; i++)
        {
            var description = SimplePool<JAnimDesc>.New();
            descriptions.mAnims.Add(description);
            description.mName = file.ReadString();
            description.mFacingMask = header.Version >= 2 ? file.ReadByte() : byte.MaxValue;
            description.mBank = descriptions.mRootSymbol = file.ReadUInt32();
            description.mNumFrames = header.FrameCount;
            file.Skip(4); // The frame rate
            int frames = file.ReadCount(MinFrameSize);
            for (int frame = 0; frame < frames; frame++)
            {
                SkipFrameHeader(file, header.Version);
                file.Skip(file.ReadCount(ElementSize) * ElementSize);
            }
        }
        return descriptions;
    }

    /// <summary>Reads the names at the end of a file. They are only for debugging, so damage there doesn't matter.</summary>
    public static void ReadHashList(JAnimFileItem file)
    {
        try
        {
            uint count = file.ReadUInt32();
            for (uint i = 0; i < count; i++)
            {
                uint hash = file.ReadUInt32();
                string name = file.ReadString();
                if (name.Length > 0 && UtilHash.AddCache(name) != hash)
                    Log.Warning($"hash error {hash},{name}");
            }
        }
        catch (InvalidDataException e)
        {
            Log.Warning($"ReadHashList {e.Message}");
        }
    }

    /// <summary>Skips the values that the game doesn't need. Null if it is another kind of file.</summary>
    static (uint Version, uint FrameCount, int AnimationCount)? ReadFileHeader(JAnimFileItem file)
    {
        if (!file.TryReadMark(AnimMark))
            return null;
        uint version = file.ReadUInt32();
        file.Skip(4);
        uint frameCount = file.ReadUInt32();
        if (version >= 3)
            file.Skip(4);
        return (version, frameCount, file.ReadCount(MinAnimationSize));
    }

    static void SkipFrameHeader(JAnimFileItem file, uint version)
    {
        file.Skip(FrameBox);
        if (version >= 3)
            file.Skip(file.ReadCount(4) * 4);
    }

    /// <param name="elements">Elements from the frame's last use, which are reused.</param>
    static void ReadFrame(JAnimFileItem file, uint version, List<JAnimElement> elements)
    {
        SkipFrameHeader(file, version);
        int count = file.ReadCount(ElementSize);
        while (elements.Count > count)
        {
            SimplePool<JAnimElement>.Delete(elements[^1]);
            elements.RemoveAt(elements.Count - 1);
        }
        elements.EnsureCapacity(count);
        while (elements.Count < count)
            elements.Add(SimplePool<JAnimElement>.New());
        foreach (var element in elements)
        {
            element.mSymbolHash = file.ReadUInt32();
            element.mFrame = file.ReadUInt32();
            element.mFolderHash = file.ReadUInt32();
            element.a = file.ReadSingle();
            element.b = file.ReadSingle();
            element.c = file.ReadSingle();
            element.d = file.ReadSingle();
            element.tx = file.ReadSingle();
            element.ty = file.ReadSingle();
            file.Skip(4);
        }
    }
}
