namespace Packer;

/// <summary>Makes assets from source files.</summary>
/// <param name="Name">Unique among all jobs.</param>
/// <param name="Sources">All files that it reads. If an error is found after the job, it is reported for the first file.</param>
public sealed record Job(string Name, IReadOnlyList<SourceFile> Sources, Action<JobOutput> Make);
