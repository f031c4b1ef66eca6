namespace Packer;

/// <summary>Makes assets from source files.</summary>
/// <param name="Name">Unique among all jobs.</param>
/// <param name="Sources">All files that the job reads. Errors that are found only after the job are reported for the first file.</param>
public sealed record Job(string Name, IReadOnlyList<SourceFile> Sources, Action<JobOutput> Make);
