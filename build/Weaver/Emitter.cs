using Mono.Cecil;
using Mono.Cecil.Cil;

namespace Weaver;

/// <summary>Inserts instructions before a given one.</summary>
sealed class Emitter(ILProcessor body, Instruction next)
{
    /// <summary>Appends an instruction to the body, and returns an emitter that inserts before it.</summary>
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
