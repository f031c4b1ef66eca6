using Mono.Cecil;
using Mono.Cecil.Cil;

namespace Weaver;

/// <summary>Writes instructions in order before a given one.</summary>
sealed class Emitter(ILProcessor body, Instruction next)
{
    /// <summary>An emitter at the end of the body, which then ends with <paramref name="last"/>.</summary>
    public Emitter AtEnd(Instruction last)
    {
        body.Append(last);
        return new Emitter(body, last);
    }

    public Instruction Emit(OpCode code) => Insert(body.Create(code));
    public Instruction Emit(OpCode code, int value) => Insert(body.Create(code, value));
    public Instruction Emit(OpCode code, Instruction target) => Insert(body.Create(code, target));
    public Instruction Emit(OpCode code, FieldReference field) => Insert(body.Create(code, field));
    public Instruction Emit(OpCode code, MethodReference method) => Insert(body.Create(code, method));
    public Instruction Emit(OpCode code, TypeReference type) => Insert(body.Create(code, type));
    public Instruction Emit(OpCode code, VariableDefinition variable) => Insert(body.Create(code, variable));
    public Instruction Emit(OpCode code, ParameterDefinition parameter) => Insert(body.Create(code, parameter));

    Instruction Insert(Instruction instruction)
    {
        body.InsertBefore(next, instruction);
        return instruction;
    }
}
