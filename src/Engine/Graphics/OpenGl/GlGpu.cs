using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Draws through OpenGL 3.3.</summary>
sealed unsafe class GlGpu : IGpu
{
    const int TextureUnits = 16;

    /// <summary>Counted over all windows, as meshes remember it.</summary>
    static long pass;

    /// <summary>Our depth goes from 0 to 1, OpenGL's from -1 to 1.</summary>
    static readonly Matrix4x4 depthRange = new(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 2, 0, 0, 0, -1, 1);

    readonly GL gl;
    readonly Action present;
    readonly ConcurrentQueue<Action> deletions = new();
    readonly GlState state;
    readonly GlTexture white;
    readonly GlTexture?[] bound = new GlTexture?[TextureUnits];
    Vertex[] liveVertices = new Vertex[1 << 14];
    uint[] liveIndices = new uint[3 << 13];
    GlMesh? live;
    GlProgram? missing;

    /// <param name="present">Shows the window's finished picture.</param>
    public GlGpu(GL gl, Action present)
    {
        this.gl = gl;
        this.present = present;
        Targets = new TargetPool(this);
        state = new GlState(gl);
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        white = (GlTexture)CreateTexture(1, 1, TextureKind.Color, TextureWrap.Repeat, false, [255, 255, 255, 255]);
    }

    public GL Gl => gl;

    public ShaderValues Globals { get; } = new();

    public TargetPool Targets { get; }

    public bool Closed { get; private set; }

    public int TextureCount { get; private set; }

    /// <summary>Told by the window before each frame, so that a frame sees one size.</summary>
    public (int Width, int Height) WindowSize { get; set; }

    public Texture CreateTexture(
        int width, int height, TextureKind kind, TextureWrap wrap, bool smooth, ReadOnlySpan<byte> pixels)
    {
        var texture = new GlTexture
        {
            Gpu = this,
            Width = width,
            Height = height,
            Kind = kind,
            Wrap = wrap,
            Smooth = smooth,
        };
        if (!pixels.IsEmpty)
            Texture.Check(texture.Area, width, height, texture.BytesPerPixel, pixels.Length);
        texture.Create(pixels);
        TextureCount++;
        return texture;
    }

    public void Write(Texture texture, Box area, ReadOnlySpan<byte> pixels)
    {
        Texture.Check(area, texture.Width, texture.Height, texture.BytesPerPixel, pixels.Length);
        if (!area.Empty)
            ((GlTexture)texture).Write(area, pixels);
    }

    public void Read(Texture? texture, Box area, Span<byte> pixels)
    {
        var (width, height) = texture == null ? WindowSize : (texture.Width, texture.Height);
        int size = texture?.BytesPerPixel ?? 4;
        Texture.Check(area, width, height, size, pixels.Length);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, (texture as GlTexture)?.Frame ?? 0);
        var format = size == 1 ? PixelFormat.Red : PixelFormat.Rgba;
        fixed (byte* start = pixels)
        {
            for (int y = 0; y < area.Height; y++)
            {
                gl.ReadPixels(area.X, height - 1 - area.Y - y, (uint)area.Width, 1, format, PixelType.UnsignedByte,
                    start + y * area.Width * size);
            }
        }

        // Some windows keep an alpha that nobody sees.
        for (int i = 3; texture == null && i < pixels.Length; i += 4)
            pixels[i] = 255;
    }

    public bool Prepare(Shader shader) => ProgramOf(shader) != missing;

    public void Draw(in DrawPass pass, ReadOnlySpan<DrawItem> items)
    {
        UploadLiveMeshes(items);
        int height = BeginPass(pass);
        var worldToScreen = pass.Camera * pass.Projection * depthRange;
        GlMesh? mesh = null;
        GlProgram? program = null;
        Box? clip = null;
        foreach (ref readonly var item in items)
        {
            if (item.Clip != clip)
                state.SetClip(clip = item.Clip, height);
            var wanted = ProgramOf(item.Material.Shader);
            if (wanted != program)
                (program = wanted).Use();
            state.Set(item.Material.State);
            program.SetPlace(item.World, worldToScreen);
            program.SetValues(item.Slot, item.Material.Values, Globals);
            var buffers = item.Mesh.Live ? live! : BuffersOf(item.Mesh, ref mesh);
            if (buffers != mesh)
                (mesh = buffers).Bind();
            DrawRange(item);
        }
    }

    public void Present()
    {
        ReportErrors();
        present();
        Targets.NextFrame();
        while (deletions.TryDequeue(out var delete))
            delete();
    }

    public void Dispose() => Closed = true;

    /// <summary>Textures and buffers that nobody holds any more are found on another thread than OpenGL's.</summary>
    public void DeleteLater(Action delete)
    {
        if (!Closed)
            deletions.Enqueue(delete);
    }

    public void Forget(GlTexture texture)
    {
        TextureCount--;
        for (int i = 0; i < TextureUnits; i++)
        {
            if (bound[i] == texture)
                bound[i] = null;
        }
    }

    /// <summary>Makes the texture one that a shader reads. None, or a dead one, is white.</summary>
    public void Bind(int unit, Texture? texture)
    {
        if (texture is not GlTexture own || !own.Alive || own.Gpu != this)
            own = white;
        if (bound[unit] == own)
            return;
        bound[unit] = own;
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        gl.BindTexture(TextureTarget.Texture2D, own.Id);
    }

    public void BindToChange(GlTexture texture)
    {
        bound[0] = texture;
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.BindTexture(TextureTarget.Texture2D, texture.Id);
    }

    /// <summary>OpenGL goes on without a word after a wrong call; developers hear of it.</summary>
    [Conditional("DEBUG")]
    void ReportErrors()
    {
        var error = gl.GetError();
        if (error != GLEnum.NoError)
            Log.Error($"OpenGL reports {error} in frame {Clock.Frame}");
    }

    /// <summary>One upload for all live meshes of a pass is far cheaper than one for each.</summary>
    void UploadLiveMeshes(ReadOnlySpan<DrawItem> items)
    {
        int vertices = 0;
        int indices = 0;
        pass++;
        foreach (ref readonly var item in items)
        {
            var mesh = item.Mesh;
            if (!mesh.Live || mesh.Place.Pass == pass)
                continue;
            mesh.Place = (pass, vertices, indices);
            if (liveVertices.Length < vertices + mesh.VertexCount)
                Array.Resize(ref liveVertices, Math.Max(liveVertices.Length * 2, vertices + mesh.VertexCount));
            if (liveIndices.Length < indices + mesh.IndexCount)
                Array.Resize(ref liveIndices, Math.Max(liveIndices.Length * 2, indices + mesh.IndexCount));
            mesh.Vertices.AsSpan(0, mesh.VertexCount).CopyTo(liveVertices.AsSpan(vertices));
            mesh.Indices.AsSpan(0, mesh.IndexCount).CopyTo(liveIndices.AsSpan(indices));
            vertices += mesh.VertexCount;
            indices += mesh.IndexCount;
        }
        live ??= new GlMesh(this);
        if (indices > 0)
            live.Fill(liveVertices.AsSpan(0, vertices), liveIndices.AsSpan(0, indices), BufferUsageARB.StreamDraw);
    }

    /// <summary>Makes the target ready and gives its height.</summary>
    int BeginPass(in DrawPass pass)
    {
        var target = (GlTexture?)pass.Target;
        var all = target?.Area ?? new Box(0, 0, WindowSize.Width, WindowSize.Height);
        var view = pass.View.Empty ? all : pass.View;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target?.Frame ?? 0);
        gl.Viewport(view.X, all.Height - view.Y - view.Height, (uint)view.Width, (uint)view.Height);

        // Clearing obeys the clip and the masks.
        state.SetClip(view, all.Height);
        state.Set(new DrawState(DepthWrite: true));
        ClearBufferMask what = 0;
        if (pass.ClearColor is { } color)
        {
            gl.ClearColor(color.R, color.G, color.B, color.A);
            what |= ClearBufferMask.ColorBufferBit;
        }
        if (pass.ClearDepth)
            what |= ClearBufferMask.DepthBufferBit;
        if (what != 0)
            gl.Clear(what);
        state.SetClip(null, all.Height);
        return all.Height;
    }

    GlProgram ProgramOf(Shader shader)
    {
        if (shader.Program is GlProgram known && known.Gpu == this)
            return known;
        var program = GlProgram.Compile(this, shader, out string error);
        if (program == null)
        {
            Log.Error($"Shader \"{shader.Name}\" doesn't compile: {error.Trim().ReplaceLineEndings("; ")}");
            program = missing ??= GlProgram.Compile(this, Shaders.Find("Missing"), out error)
                ?? throw new InvalidOperationException("OpenGL compiles no shader at all: " + error);
        }
        shader.Program = program;
        return program;
    }

    /// <param name="current">The mesh that is bound; uploading changes it.</param>
    GlMesh BuffersOf(Mesh mesh, ref GlMesh? current)
    {
        if (mesh.Buffers is not GlMesh buffers || buffers.Gpu != this)
            mesh.Buffers = buffers = new GlMesh(this);
        if (buffers.Version != mesh.Version)
        {
            buffers.Fill(mesh.Vertices.AsSpan(0, mesh.VertexCount), mesh.Indices.AsSpan(0, mesh.IndexCount),
                BufferUsageARB.StaticDraw, mesh.Version);
            current = buffers;
        }
        return buffers;
    }

    void DrawRange(in DrawItem item)
    {
        // A mesh may have shrunk since the item was made, and the driver doesn't check.
        int count = Math.Min(item.Count, item.Mesh.IndexCount - item.First);
        if (count <= 0)
            return;
        int first = item.First;
        int firstVertex = 0;
        if (item.Mesh.Live)
        {
            first += item.Mesh.Place.FirstIndex;
            firstVertex = item.Mesh.Place.FirstVertex;
        }
        gl.DrawElementsBaseVertex(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt,
            (void*)(first * sizeof(uint)), firstVertex);
    }
}
