namespace Game;

/// <summary>Includes a member in exports for the client.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ExportClientAttribute : Attribute;

/// <summary>Includes a member in exports for servers.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ExportServerAttribute : Attribute;
