namespace Game;

/// <summary>For exporters: the client needs it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ExportClientAttribute : Attribute;

/// <summary>For exporters: the servers need it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ExportServerAttribute : Attribute;
