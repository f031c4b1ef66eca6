namespace Packer;

/// <summary>Makes assets from source files.</summary>
/// <param name="Name">Unique among all jobs.</param>
/// <param name="Sources">All files that it reads. Errors that are found later name the first one.</param>
public sealed record Job(string Name, IReadOnlyList<SourceFile> Sources, Action<JobOutput> Make);
