/*
 * Compiles and links the two stages of a shader and feeds its uniforms with as few OpenGL calls as
 * possible. Compile hands a linked program to the constructor, which lists the uniforms once. For
 * drawing, Use must come first, because SetValues changes the uniforms of the program in use;
 * BindTextures then supplies the batch's textures. The buffer with the objects' values and the
 * _Pictures array get fixed texture units at the start, while the other uniforms are looked up by
 * id for each batch.
 */
using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>A shader that was compiled for a GPU.</summary>
sealed unsafe class GlProgram
{
    readonly GL gl;
    readonly Uniform[] uniforms;
    readonly uint id;

    /// <summary>
    /// Whether a value applies to a whole draw call, because it is in <see cref="uniforms"/>. The index is the value's id.
    /// </summary>
    readonly bool[] isShared;

    /// <summary>The texture units for the textures of a batch. Empty if the shader doesn't use them.</summary>
    int[] textureUnits = [];

    GlProgram(GlGpu gpu, uint id, OwnValue[] ownValues)
    {
        Gpu = gpu;
        gl = gpu.Gl;
        this.id = id;
        OwnValues = ownValues;
        // FindUniforms assigns texture units, which needs the program to be in use.
        gl.UseProgram(id);
        uniforms = FindUniforms();
        // Long enough for the largest id: ids 3 and 7 give a length of 8. Without uniforms the
        // length is 0.
        isShared = new bool[uniforms.Select(static uniform => uniform.Id + 1).DefaultIfEmpty().Max()];
        foreach (var uniform in uniforms)
            isShared[uniform.Id] = true;
    }

    public GlGpu Gpu { get; }

    /// <summary>The values that the shader reads for each object.</summary>
    public OwnValue[] OwnValues { get; }

    /// <summary>Returns null and the compiler's output if the shader has errors.</summary>
    public static GlProgram? Compile(GlGpu gpu, Shader shader, out string error)
    {
        var gl = gpu.Gl;
        uint vertex = CompileStage(gl, ShaderType.VertexShader, shader.Vertex, out error);
        // Skipped if the vertex shader failed, so that its error isn't overwritten.
        uint fragment = vertex == 0 ? 0 : CompileStage(gl, ShaderType.FragmentShader, shader.Fragment, out error);
        if (fragment == 0)
        {
            // OpenGL ignores the deletion of shader 0, so this is right whichever stage failed.
            gl.DeleteShader(vertex);
            return null;
        }
        uint program = gl.CreateProgram();
        gl.AttachShader(program, vertex);
        gl.AttachShader(program, fragment);
        gl.LinkProgram(program);
        // The linked program no longer needs the shader objects. OpenGL frees them once no program
        // has them attached.
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
        if (gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0)
            return new GlProgram(gpu, program, shader.OwnValues);
        error = gl.GetProgramInfoLog(program);
        gl.DeleteProgram(program);
        return null;
    }

    public void Use() => gl.UseProgram(id);

    /// <summary>Whether one of the values applies to all objects of a batch.</summary>
    public bool HasSharedValue(ShaderValues? values) => values?.HasAny(isShared) == true;

    public void BindTextures(in GlBatch batch)
    {
        // The order matches the texture indices that GlBatch hands out. Unused places are null and
        // get the white texture. The shader's array must not be longer than GlBatch.MaxTextures.
        for (int i = 0; i < textureUnits.Length; i++)
            Gpu.Bind(textureUnits[i], batch.Textures[i]);
    }

    /// <summary>
    /// Sets each uniform from the item, the material, the global values or the shader's default, in this order.
    /// </summary>
    public void SetValues(ShaderValues? item, ShaderValues material, ShaderValues globals)
    {
        // Iterates by reference, because a copy would lose the change to Current.
        foreach (ref var uniform in uniforms.AsSpan())
        {
            Vector4 value = default;
            Texture? texture = null;
            bool found = item != null && item.TryGet(uniform.Id, out value, out texture)
                || material.TryGet(uniform.Id, out value, out texture)
                || globals.TryGet(uniform.Id, out value, out texture);
            // Units are shared by all programs, so the binding is requested each time and Gpu.Bind
            // skips repetitions. A texture that wasn't found becomes white.
            if (uniform.Type == UniformType.Sampler2D)
            {
                Gpu.Bind(uniform.Unit, texture);
                continue;
            }
            if (!found)
                value = uniform.Initial;
            // OpenGL keeps uniforms per program, even while another one is in use, so Current
            // stays correct between calls.
            if (uniform.Current == value)
                continue;
            uniform.Current = value;
            Set(uniform, value);
        }
    }

    /// <summary>
    /// Returns 0 and the log on failure. OpenGL never uses 0 for a shader, so callers can test for
    /// it.
    /// </summary>
    static uint CompileStage(GL gl, ShaderType type, string text, out string error)
    {
        uint stage = gl.CreateShader(type);
        gl.ShaderSource(stage, text);
        gl.CompileShader(stage);
        error = "";
        if (gl.GetShader(stage, ShaderParameterName.CompileStatus) != 0)
            return stage;
        error = gl.GetShaderInfoLog(stage);
        gl.DeleteShader(stage);
        return 0;
    }

    /// <summary>
    /// Also fills textureUnits. Units are handed out from 0 in the order of the uniforms and must
    /// stay below GlGpu.ObjectsUnit.
    /// </summary>
    Uniform[] FindUniforms()
    {
        var found = new List<Uniform>();
        int count = gl.GetProgram(id, ProgramPropertyARB.ActiveUniforms);
        int units = 0;
        for (uint i = 0; i < count; i++)
        {
            string name = gl.GetActiveUniform(id, i, out int elements, out UniformType type);
            if (type == UniformType.SamplerBuffer)
            {
                gl.Uniform1(gl.GetUniformLocation(id, name), GlGpu.ObjectsUnit);
                continue;
            }

            // OpenGL returns the name of an array's first element.
            string array = name.Replace("[0]", "");
            if (array == "_Pictures")
            {
                // Reserves consecutive units: if 2 are taken and the array has 8 elements, it gets
                // 2 to 9 and the next sampler 10.
                textureUnits = [.. Enumerable.Range(units, elements)];
                units += elements;
                gl.Uniform1(gl.GetUniformLocation(id, name), textureUnits);
                continue;
            }
            // Each element of an array becomes a uniform with its own id, so a value is set under
            // a name such as "name[2]".
            for (int element = 0; element < elements; element++)
                found.Add(FindUniform(elements == 1 ? name : $"{array}[{element}]", type, ref units));
        }
        return [.. found];
    }

    Uniform FindUniform(string name, UniformType type, ref int units)
    {
        var uniform = new Uniform
        {
            Location = gl.GetUniformLocation(id, name),
            Id = ShaderValue.Id(name),
            Type = type,
        };
        if (type == UniformType.Sampler2D)
        {
            uniform.Unit = units++;
            gl.Uniform1(uniform.Location, uniform.Unit);
        }
        else
        {
            Vector4 initial = default;
            // Right after linking, this is the default from the shader's source. OpenGL converts
            // integers to floats here, and Set converts them back.
            gl.GetUniform(id, uniform.Location, (float*)&initial);
            uniform.Initial = uniform.Current = initial;
        }
        return uniform;
    }

    /// <summary>
    /// Expects the program to be in use. Smaller types take the first components, so a number or a
    /// flag is in X.
    /// </summary>
    void Set(in Uniform uniform, Vector4 value)
    {
        switch (uniform.Type)
        {
            case UniformType.Float:
                gl.Uniform1(uniform.Location, value.X);
                break;
            case UniformType.Int or UniformType.Bool:
                gl.Uniform1(uniform.Location, (int)value.X);
                break;
            case UniformType.FloatVec2:
                gl.Uniform2(uniform.Location, value.X, value.Y);
                break;
            case UniformType.FloatVec3:
                gl.Uniform3(uniform.Location, value.X, value.Y, value.Z);
                break;
            case UniformType.FloatVec4:
                gl.Uniform4(uniform.Location, value.X, value.Y, value.Z, value.W);
                break;
        }
    }

    /// <summary>
    /// Stored in an array and changed in place by SetValues.
    /// </summary>
    struct Uniform
    {
        public int Location;
        /// <summary>
        /// The same name has the same id in every shader, whereas the location belongs to one
        /// program.
        /// </summary>
        public int Id;
        public UniformType Type;

        /// <summary>The texture unit.</summary>
        public int Unit;

        /// <summary>
        /// Initial is restored when no source has a value any more. Current is what OpenGL has now.
        /// </summary>
        public Vector4 Initial;
        public Vector4 Current;
    }
}
