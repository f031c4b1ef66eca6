using Mono.Cecil;
using Mono.Cecil.Cil;
using Mono.Cecil.Rocks;

namespace Weaver;

/// <summary>
/// Changes methods so that they run their hook instead of their body. Constructors run their hook after their body. See the class Hook.
/// </summary>
sealed class MethodWeaver
{
    readonly ArrayType arrayOfObjects;
    readonly TypeReference hookType;
    readonly HookFields fields;
    readonly MethodReference enter;
    readonly MethodReference call;
    readonly MethodReference run;
    readonly MethodReference output;

    public MethodWeaver(ModuleDefinition module)
    {
        var hook = module.AssemblyResolver.Resolve(new AssemblyNameReference("Hooks", null)).MainModule.GetType("Hooks.Hook");
        arrayOfObjects = new ArrayType(module.TypeSystem.Object);
        hookType = module.ImportReference(hook);
        MethodReference Import(string name) => module.ImportReference(hook.Methods.Single(m => m.Name == name));
        (enter, call, run, output) = (Import("Enter"), Import("Call"), Import("Run"), Import("Output"));
        fields = new HookFields(module, hookType);
    }

    public void Weave(MethodDefinition method)
    {
        var field = fields.Add();
        method.Body.SimplifyMacros();
        var first = method.Body.Instructions[0];
        var code = new Emitter(method.Body.GetILProcessor(), first);
        if (method.IsConstructor)
        {
            // HookField.Of finds the field by the first instruction.
            code.Emit(OpCodes.Ldsfld, field);
            code.Emit(OpCodes.Pop);
            var end = Instruction.Create(OpCodes.Ret);
            RedirectReturns(method.Body, code.AtEnd(end), end, field, method);
        }
        else
        {
            EmitHook(code, method, field, first);
            code.Emit(OpCodes.Ret);
        }
        method.Body.OptimizeMacros();
    }

    /// <summary>Makes every return of a constructor jump to the hook at its end.</summary>
    void RedirectReturns(MethodBody body, Emitter code, Instruction end, FieldDefinition field, MethodDefinition method)
    {
        var returns = body.Instructions.Where(i => i.OpCode == OpCodes.Ret && i != end).ToArray();
        var hook = code.Emit(OpCodes.Nop);
        EmitHook(code, method, field, end);
        foreach (var instruction in returns)
            (instruction.OpCode, instruction.Operand) = (OpCodes.Br, hook);
    }

    /// <summary>Runs the hook and leaves its result on the stack. Without a hook, jumps to <paramref name="otherwise"/>.</summary>
    void EmitHook(Emitter code, MethodDefinition method, FieldDefinition field, Instruction otherwise)
    {
        // Read the field once: the hook itself or another thread may clear it meanwhile.
        var hook = AddVariable(method, hookType);
        code.Emit(OpCodes.Ldsfld, field);
        code.Emit(OpCodes.Stloc, hook);
        code.Emit(OpCodes.Ldloc, hook);
        code.Emit(OpCodes.Brfalse, otherwise);
        code.Emit(OpCodes.Ldloc, hook);
        code.Emit(OpCodes.Callvirt, enter);
        code.Emit(OpCodes.Brfalse, otherwise);

        var given = method.Parameters.Where(p => !IsOnlyOutput(p));
        ParameterDefinition[] inputs = method.HasThis ? [method.Body.ThisParameter, .. given] : [.. given];
        var outputs = method.Parameters.Where(p => p.ParameterType.WithoutModifiers().IsByReference && !IsReadOnly(p)).ToArray();
        var arguments = AddVariable(method, arrayOfObjects);
        EmitArguments(code, [.. inputs, .. outputs]);
        code.Emit(OpCodes.Stloc, arguments);

        code.Emit(OpCodes.Ldloc, hook);
        code.Emit(OpCodes.Ldloc, arguments);
        code.Emit(OpCodes.Ldc_I4, outputs.Length);
        var result = method.ReturnType.WithoutModifiers();
        code.Emit(OpCodes.Callvirt, result.MetadataType == MetadataType.Void ? run : Generic(call, result));
        for (int i = 0; i < outputs.Length; i++)
        {
            var type = ((ByReferenceType)outputs[i].ParameterType.WithoutModifiers()).ElementType;
            code.Emit(OpCodes.Ldarg, outputs[i]);
            code.Emit(OpCodes.Ldloc, hook);
            code.Emit(OpCodes.Ldloc, arguments);
            code.Emit(OpCodes.Ldc_I4, inputs.Length + i);
            code.Emit(OpCodes.Ldelem_Ref);
            code.Emit(OpCodes.Callvirt, Generic(output, type));
            code.Emit(OpCodes.Stobj, type);
        }
    }

    void EmitArguments(Emitter code, ParameterDefinition[] values)
    {
        code.Emit(OpCodes.Ldc_I4, values.Length);
        code.Emit(OpCodes.Newarr, arrayOfObjects.ElementType);
        for (int i = 0; i < values.Length; i++)
        {
            if (IsOnlyOutput(values[i]))
                continue;
            code.Emit(OpCodes.Dup);
            code.Emit(OpCodes.Ldc_I4, i);
            code.Emit(OpCodes.Ldarg, values[i]);
            var type = values[i].ParameterType.WithoutModifiers();
            if (type is ByReferenceType reference)
            {
                type = reference.ElementType;
                code.Emit(OpCodes.Ldobj, type);
            }
            if (type.IsValueType || type.IsGenericParameter)
                code.Emit(OpCodes.Box, type);
            code.Emit(OpCodes.Stelem_Ref);
        }
    }

    static VariableDefinition AddVariable(MethodDefinition method, TypeReference type)
    {
        var variable = new VariableDefinition(type);
        method.Body.Variables.Add(variable);
        return variable;
    }

    static bool IsOnlyOutput(ParameterDefinition parameter) =>
        parameter.IsOut && parameter.ParameterType.WithoutModifiers().IsByReference;

    static bool IsReadOnly(ParameterDefinition parameter) =>
        parameter.CustomAttributes.Any(a => a.AttributeType.Name is "IsReadOnlyAttribute" or "RequiresLocationAttribute");

    static GenericInstanceMethod Generic(MethodReference method, TypeReference type) =>
        new(method) { GenericArguments = { type } };
}
