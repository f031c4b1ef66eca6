/*
 * Draws passes of items through OpenGL and keeps the state that outlives a pass, such as texture
 * bindings, the canvas behind the window and waiting deletions. Draw lets GlBatches merge and
 * upload the items, draws the shadow texture and then the pass's target from the same batches, and
 * clears them. Present ends the frame: it scales the canvas to the window, presents, and runs the
 * deletions that finalizers queued from their own thread. Programs and mesh buffers are made on
 * first use and cached on the Shader and the Mesh, so each lookup checks that they belong to this
 * GPU.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Draws with OpenGL 3.3.</summary>
sealed unsafe class GlGpu : IGpu
{
    /// <summary>The texture unit for object values. Every driver has at least 16 units.</summary>
    public const int ObjectsUnit = 15;

    /// <summary>Converts our depth range from 0 to 1 into OpenGL's range from -1 to 1.</summary>
    static readonly Matrix4x4 depthRange = new(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 2, 0, 0, 0, -1, 1);

    /// <summary>
    /// Carries the index at which the matrix starts in the objects' values, not the matrix itself.
    /// </summary>
    static readonly int worldToScreen = ShaderValue.Id("_WorldToScreen");

    readonly GL gl;
    readonly Action present;
    readonly ConcurrentQueue<Action> deletions = new();
    readonly GlState state;
    readonly GlTexture white;
    /// <summary>
    /// Mirrors what is bound to units 0 to 14, so that Bind can skip repeated calls. Code that
    /// binds a 2D texture elsewhere must update it, as BindToChange does.
    /// </summary>
    readonly GlTexture?[] bound = new GlTexture?[ObjectsUnit];
    readonly GlBatches batches;
    int calls;

    /// <summary>Used instead of shaders that don't compile.</summary>
    GlProgram? missing;

    /// <summary>The target for the window's content if its resolution differs from the window's.</summary>
    GlTexture? canvas;

    (int Width, int Height) size;
    (int Width, int Height) windowSize;

    /// <param name="present">Presents the finished frame.</param>
    public GlGpu(GL gl, Action present)
    {
        this.gl = gl;
        this.present = present;
        Targets = new TargetPool(this);
        state = new GlState(gl);
        // Reads Gl while it is constructed, so the field must be set before.
        batches = new GlBatches(this);
        // Rows are tightly packed. With OpenGL's default alignment of 4, a row of 3 one-byte
        // pixels would be expected to take 4 bytes.
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        white = (GlTexture)CreateTexture(1, 1, TextureKind.Color, TextureWrap.Repeat, smooth: false, [255, 255, 255, 255]);
    }

    public GL Gl => gl;

    public string Name => gl.GetStringS(StringName.Renderer);

    public string Version => gl.GetStringS(StringName.Version);

    public bool SupportsAstc => gl.IsExtensionPresent("GL_KHR_texture_compression_astc_ldr");

    public ShaderValues Globals { get; } = new();

    public TargetPool Targets { get; }

    public bool Closed { get; private set; }

    public int TextureCount { get; private set; }

    public long TextureBytes { get; set; }

    public int DrawCalls { get; private set; }

    uint WindowFrameBuffer => canvas?.FrameBuffer ?? 0;

    /// <summary>Called before each frame, so that the size doesn't change within a frame.</summary>
    /// <param name="resolution">The resolution for drawing. The result is scaled to the window.</param>
    public void Resize((int Width, int Height) resolution, (int Width, int Height) window)
    {
        // Keeps the canvas and its content as long as neither size changes.
        if (size == resolution && windowSize == window)
            return;
        (size, windowSize) = (resolution, window);
        canvas?.Dispose();
        canvas = size == windowSize
            ? null
            : (GlTexture)CreateTexture(size.Width, size.Height, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: true, []);
    }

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
        // Without pixels, the texture is created with no initial content, so there is no length to
        // check.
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
        // Null stands for the window's content, which has the drawing resolution and not
        // necessarily the window's size.
        var (width, height) = texture == null ? size : (texture.Width, texture.Height);
        int bytes = texture?.BytesPerPixel ?? 4;
        Texture.Check(area, width, height, bytes, pixels.Length);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, (texture as GlTexture)?.FrameBuffer ?? WindowFrameBuffer);
        var format = (texture as GlTexture)?.Format ?? PixelFormat.Rgba;
        fixed (byte* start = pixels)
        {
            // OpenGL counts rows from the bottom, but areas count from the top, so each row is
            // read separately. With a height of 100 and area.Y = 10, the first row is 100 - 1 - 10
            // - 0 = 89 and the next one 88.
            for (int y = 0; y < area.Height; y++)
            {
                gl.ReadPixels(area.X, height - 1 - area.Y - y, (uint)area.Width, 1, format, PixelType.UnsignedByte,
                    start + y * area.Width * bytes);
            }
        }

        // Some windows have an alpha channel with arbitrary values.
        for (int i = 3; texture == null && i < pixels.Length; i += 4)
            pixels[i] = 255;
    }

    /// <summary>
    /// Compiles the shader if necessary. False means that its replacement is used.
    /// </summary>
    public bool Prepare(Shader shader) => GetProgram(shader) != missing;

    public void Draw(in DrawPass pass, ReadOnlySpan<DrawItem> items)
    {
        // The range conversion comes last because vectors are multiplied from the left: a depth of
        // 0 with w = 1 becomes 2 * 0 - 1 = -1, and 1 stays 1. A pass without items still gets its
        // target cleared below.
        if (!items.IsEmpty)
            batches.Fill(items, pass.Camera * pass.Projection * depthRange);
        // Must come before BeginPass for the main target, because it binds another framebuffer and
        // viewport. It needs the values that Fill has uploaded.
        if (pass.Shadows is var (target, shadowMaterial))
            DrawShadows(target, shadowMaterial);
        DrawBatches(BeginPass(pass));
        // Fill appends to the existing batches, so without this the next pass would draw these
        // items again.
        batches.Clear();
    }

    public void Present()
    {
        // Must happen before presenting. A blit obeys the scissor test, so it relies on each pass
        // lifting its clipping area at the end.
        if (canvas != null)
            CopyToWindow(canvas);
        ReportErrors();
        present();
        (DrawCalls, calls) = (calls, 0);
        Targets.NextFrame();
        // Runs here because the queued actions call OpenGL, which needs the thread of its context.
        while (deletions.TryDequeue(out var delete))
            delete();
    }

    /// <summary>
    /// Deletes nothing itself. From now on DeleteLater drops its actions, and GlMesh.Dispose makes
    /// no OpenGL calls.
    /// </summary>
    public void Dispose() => Closed = true;

    /// <summary>Deletes an object on OpenGL's thread. Finalizers run on another thread.</summary>
    public void DeleteLater(Action delete)
    {
        if (!Closed)
            deletions.Enqueue(delete);
    }

    /// <summary>
    /// Undoes the counting of CreateTexture. Deleting a bound texture makes OpenGL unbind it, so a
    /// remaining entry in the table would be wrong and would also keep the object alive.
    /// </summary>
    public void RemoveTexture(GlTexture texture)
    {
        TextureCount--;
        TextureBytes -= texture.Bytes;
        for (int i = 0; i < ObjectsUnit; i++)
        {
            if (bound[i] == texture)
                bound[i] = null;
        }
    }

    /// <summary>Binds a texture for shaders. A missing or disposed texture is replaced by a white one.</summary>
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

    /// <summary>Binds a texture, so that the following calls of OpenGL change it.</summary>
    public void BindToChange(GlTexture texture)
    {
        // Binds even if the table already has this texture, because the active unit may be another
        // one. Recording it keeps later calls of Bind correct.
        bound[0] = texture;
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.BindTexture(TextureTarget.Texture2D, texture.Id);
    }

    void CopyToWindow(GlTexture picture)
    {
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, picture.FrameBuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, 0);
        gl.BlitFramebuffer(0, 0, size.Width, size.Height, 0, 0, windowSize.Width, windowSize.Height,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Linear);
    }

    /// <summary>Logs OpenGL's errors, which are otherwise silent. Debug builds only.</summary>
    [Conditional("DEBUG")]
    void ReportErrors()
    {
        var error = gl.GetError();
        if (error != GLEnum.NoError)
            Log.Error($"OpenGL reports {error} in frame {Clock.Frame}");
    }

    /// <summary>Fills the shadow texture: draws only the items that cast shadows.</summary>
    void DrawShadows(Texture target, Material shadowMaterial)
    {
        BeginPass(new DrawPass { Target = target });
        uint vertexArray = 0;
        // One program draws all casters, whatever their own shaders are. It can rely on the two
        // matrices at the start of each object's values, but the rows after them follow the layout
        // of the item's own shader.
        var program = GetProgram(shadowMaterial.Shader);
        program.Use();
        state.Set(shadowMaterial.State);
        // The position changes with each upload, so it must be set again before SetValues reads
        // the material.
        shadowMaterial.Values.Set(worldToScreen, batches.WorldToScreen);
        program.SetValues(null, shadowMaterial.Values, Globals);
        foreach (ref readonly var batch in batches.All)
        {
            // GlBatch.CanAdd joins items only if they agree on this, so the first item answers for
            // the whole batch.
            if (!batch.Item.CastsShadow)
                continue;
            program.BindTextures(batch);
            Draw(batch, ref vertexArray);
        }
    }

    /// <param name="height">The height of the target.</param>
    void DrawBatches(int height)
    {
        // Zero and null mean that nothing is known yet, so the first batch binds its vertex array
        // and program.
        uint vertexArray = 0;
        GlProgram? program = null;
        Box? clip = null;
        foreach (ref readonly var batch in batches.All)
        {
            ref readonly var item = ref batch.Item;
            // Starts at null because BeginPass leaves clipping off. It is set before the depth is
            // cleared, so that the clearing stays within the item's area.
            if (item.Clip != clip)
                state.SetClip(clip = item.Clip, height);
            if (item.ClearsDepth)
            {
                // The depth buffer can't be cleared while depth writes are off. The material's
                // state follows below. Such an item always starts a batch, so nothing before it is
                // affected.
                state.Set(new DrawState(DepthWrite: true));
                gl.Clear(ClearBufferMask.DepthBufferBit);
            }
            if (batch.Program != program)
                (program = batch.Program).Use();
            state.Set(item.Material.State);
            // The first item's values are right for the whole batch, because items that override a
            // uniform get a batch of their own.
            program.SetValues(item.Values, item.Material.Values, Globals);
            program.BindTextures(batch);
            Draw(batch, ref vertexArray);
        }
        if (clip != null)
            state.SetClip(null, height);
    }

    /// <param name="vertexArray">The currently bound vertex array object.</param>
    void Draw(in GlBatch batch, ref uint vertexArray)
    {
        // GetBuffers may bind a vertex array while creating or filling a mesh, but it is the one
        // returned here, so the tracked binding stays correct.
        uint vertexArrayToBind = batch.Copied ? batches.SharedBuffers.VertexArray : GetBuffers(batch.Item.Mesh).VertexArray;
        if (vertexArrayToBind != vertexArray)
            gl.BindVertexArray(vertexArray = vertexArrayToBind);
        var (firstVertex, firstIndex) = batch.Copied ? batches.SharedBuffers.First : default;
        // The mesh's own vertex array doesn't enable this attribute, so OpenGL uses this constant
        // for each vertex. Copied vertices read it from a buffer instead.
        if (!batch.Copied)
            gl.VertexAttribI1(GlMesh.ObjectAttribute, batch.FirstValue);
        // Copied indices count from the pass's first vertex, which OpenGL adds as the base vertex.
        // If the pass's indices start at 100 and the batch's at 30, the offset is 130 * 4 = 520
        // bytes.
        gl.DrawElementsBaseVertex(PrimitiveType.Triangles, (uint)batch.Count, DrawElementsType.UnsignedInt,
            (void*)((firstIndex + batch.First) * sizeof(uint)), firstVertex);
        calls++;
    }

    /// <summary>Prepares the target and returns its height.</summary>
    int BeginPass(in DrawPass pass)
    {
        var target = (GlTexture?)pass.Target;
        var all = target?.Area ?? new Box(0, 0, size.Width, size.Height);
        var view = pass.View.Empty ? all : pass.View;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target?.FrameBuffer ?? WindowFrameBuffer);
        // Flips the view, which counts from the top: with a height of 100, a view at Y = 10 that
        // is 30 high starts at 60 from the bottom.
        gl.Viewport(view.X, all.Height - view.Y - view.Height, (uint)view.Width, (uint)view.Height);

        // Clearing is affected by the clipping area and the write masks.
        state.SetClip(view, all.Height);
        state.Set(new DrawState(DepthWrite: true));
        ClearBufferMask buffers = 0;
        if (pass.ClearColor is { } color)
        {
            gl.ClearColor(color.R, color.G, color.B, color.A);
            buffers |= ClearBufferMask.ColorBufferBit;
        }
        if (pass.ClearDepth)
            buffers |= ClearBufferMask.DepthBufferBit;
        if (buffers != 0)
            gl.Clear(buffers);
        // Clearing ignores the viewport, so the clipping area had to confine it to the view.
        // DrawBatches expects to start without one.
        state.SetClip(null, all.Height);
        return all.Height;
    }

    /// <summary>
    /// Returns the cached program or compiles one, which leaves the new program in use. Callers
    /// must therefore call Use before drawing.
    /// </summary>
    public GlProgram GetProgram(Shader shader)
    {
        if (shader.Program is GlProgram known && known.Gpu == this)
            return known;
        var program = GlProgram.Compile(this, shader, out string error);
        if (program == null)
        {
            Log.Error($"Shader \"{shader.Name}\" doesn't compile: {error.Trim().ReplaceLineEndings("; ")}");
            // The replacement is compiled once and shared by all failing shaders. Without it
            // nothing could be drawn, so its failure throws.
            program = missing ??= GlProgram.Compile(this, Shaders.Find("Missing"), out error)
                ?? throw new InvalidOperationException("OpenGL can't compile any shader: " + error);
        }
        // Also stores the replacement, so that a broken shader isn't compiled and logged again for
        // every item.
        shader.Program = program;
        return program;
    }

    /// <summary>
    /// Used for meshes that aren't copied into the shared buffers. A new GlMesh has version -1, and
    /// a changed mesh has another version than its buffers, so both are uploaded here just before
    /// drawing.
    /// </summary>
    GlMesh GetBuffers(Mesh mesh)
    {
        if (mesh.Buffers is not GlMesh buffers || buffers.Gpu != this)
            mesh.Buffers = buffers = new GlMesh(this);
        if (buffers.Version != mesh.Version)
            buffers.Fill(mesh.Vertices.AsSpan(0, mesh.VertexCount), mesh.Indices.AsSpan(0, mesh.IndexCount), mesh.Version);
        return buffers;
    }
}
