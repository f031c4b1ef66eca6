using System.Reflection;
using System.Reflection.Emit;
using Hooks;

namespace Engine.Scripting;

static class HookField
{
    /// <summary>The field that holds a method's hook, or null if the build hasn't made the method replaceable.</summary>
    public static FieldInfo? Of(MethodBase method)
    {
        // Replaceable methods start by loading the field.
        if (method.GetMethodBody()?.GetILAsByteArray() is not { Length: > 5 } code || code[0] != OpCodes.Ldsfld.Value)
            return null;
        var typeArguments = method.DeclaringType!.GetGenericArguments();
        var methodArguments = method.IsGenericMethod ? method.GetGenericArguments() : null;
        var field = method.Module.ResolveField(BitConverter.ToInt32(code, 1), typeArguments, methodArguments);
        return field?.FieldType == typeof(Hook) ? field : null;
    }
}
