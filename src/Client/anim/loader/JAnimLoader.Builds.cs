namespace Game;

public sealed partial class JAnimLoader
{
    const string BuildMark = "BILD";

    /// <summary>No symbol has that many images. Without this limit, a damaged file could use up all memory.</summary>
    const int MaxImages = 65536;

    /// <summary>No image takes fewer bytes than this.</summary>
    const int MinImageSize = 16;

    const int VertexSize = 24;

    /// <summary>Reads a build file. Null if it is another kind of file.</summary>
    /// <param name="into">An existing instance to fill, or null.</param>
    /// <exception cref="InvalidDataException">The file is damaged.</exception>
    public static JBuild? LoadBuild(JAnimFileItem file, JBuild? into)
    {
        if (!file.TryReadMark(BuildMark))
            return null;
        var build = into ?? new JBuild();
        uint version = file.ReadUInt32();
        uint symbols = file.ReadUInt32();
        file.Skip(4);
        build.mName = file.ReadString();
        int materials = file.ReadCount(4);
        for (int i = 0; i < materials; i++)
            build.mMaterialNames.Add(file.ReadString());
        for (uint i = 0; i < symbols; i++)
        {
            var symbol = SimplePool<JSymbol>.New();
            build.mBuildSymbols.Add(symbol);
            symbol.mSymbolName = file.ReadUInt32();
            int frames = file.ReadCount(MinImageSize);
            for (int frame = 0; frame < frames; frame++)
                ReadImage(file, version, symbol.mSymbolFrames);
        }
        int vertices = file.ReadCount(VertexSize);
        build.mAlphaVerts.EnsureCapacity(vertices);
        for (int i = 0; i < vertices; i++)
            build.mAlphaVerts.Add(ReadVertex(file));

        // A second list of vertices, which isn't used.
        if (version <= 4)
            file.Skip(file.ReadCount(VertexSize) * VertexSize);
        ReadHashList(file);
        return build;
    }

    /// <summary>Converts the images of a build to rectangles.</summary>
    /// <exception cref="InvalidDataException">An image refers to missing vertices.</exception>
    public static JBuild LoadBuild(JBuild build)
    {
        foreach (var symbol in build.mBuildSymbols)
        {
            // An image that covers several indices is in the list several times.
            JBuildFrame? latest = null;
            foreach (var frame in symbol.mSymbolFrames)
            {
                if (frame == null || frame == latest || frame.mVertList.Count > 0)
                    continue;
                latest = frame;
                if ((ulong)frame.mAlphaVBIdx + frame.mAlphaVBCount > (ulong)build.mAlphaVerts.Count)
                    throw new InvalidDataException($"{build.mFileName} is damaged: an image refers to missing vertices");
                frame.MakeQuad(build.mAlphaVerts);
            }
        }
        build.mAlphaVerts.Clear();
        return build;
    }

    public static JBuildVertex ReadVertex(JAnimFileItem file) => new(
        file.ReadSingle(), file.ReadSingle(), file.ReadSingle(), file.ReadSingle(), file.ReadSingle(), file.ReadSingle());

    static void ReadImage(JAnimFileItem file, uint version, List<JBuildFrame?> images)
    {
        var frame = SimplePool<JBuildFrame>.New();
        uint first = file.ReadUInt32();
        uint count = file.ReadUInt32();
        if ((ulong)first + count > MaxImages)
            throw new InvalidDataException($"{file.Name} is damaged: no symbol has {(ulong)first + count} images");
        frame.mSourceFrameNum = first;
        frame.mDuration = count;
        while (images.Count < first + count)
            images.Add(null);
        for (uint index = first; index < first + count; index++)
            images[(int)index] = frame;

        // Skip the image's rectangle, because it is calculated from the vertices.
        if (version >= 4)
            file.Skip(16);
        frame.mAlphaVBIdx = file.ReadUInt32();
        frame.mAlphaVBCount = file.ReadUInt32();
        if (version <= 4)
            file.Skip(8);
    }
}
