namespace Packer;

/// <summary>Something to make from some source files.</summary>
/// <param name="Name">Differs from that of all other jobs.</param>
/// <param name="Sources">All files that it reads; the first one is named when an asset turns out wrong later.</param>
public sealed record Job(string Name, IReadOnlyList<SourceFile> Sources, Action<JobOutput> Make);
