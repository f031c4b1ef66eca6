using System.Collections.Concurrent;
using Engine.Assets;

namespace Packer;

/// <summary>Runs all steps and writes their assets and files. Nothing is written if there is any error.</summary>
public sealed class ContentPacker(IEnumerable<Step> steps, SourceFolder content, JobCache cache, PackedFolder packed)
{
    /// <summary>A typo in the palette can cause the same error in each drawing.</summary>
    const int MaxSameErrors = 3;

    readonly ConcurrentBag<SourceException> errors = [];

    /// <returns>The errors in the content. If many files have the same error, only the first of them.</returns>
    public IReadOnlyList<SourceException> Run()
    {
        var jobs = steps.SelectMany(FindJobs).ToArray();

        // After a failed step, its files would only cause misleading errors.
        if (errors.IsEmpty)
        {
            foreach (var file in content.Files.Except(jobs.SelectMany(job => job.Sources)))
                errors.Add(file.Error("No step packs files like this one in this folder"));
        }

        var fingerprints = new string[jobs.Length];
        var outputs = new JobOutput[jobs.Length];
        Parallel.For(0, jobs.Length, i => CatchErrors(jobs[i].Sources[0], () =>
        {
            fingerprints[i] = cache.Fingerprint(jobs[i]);
            outputs[i] = cache.Get(jobs[i], fingerprints[i]);
        }));
        Write(jobs, outputs);
        if (errors.IsEmpty)
            cache.KeepOnly(fingerprints);
        return [.. errors.DistinctBy(error => error.ForBuild).OrderBy(error => error.ForBuild, StringComparer.Ordinal)
            .GroupBy(error => error.Message).SelectMany(same => same.Take(MaxSameErrors))];
    }

    List<Job> FindJobs(Step step)
    {
        var found = new List<Job>();
        try
        {
            found.AddRange(step.Find(content));
        }
        catch (SourceException e)
        {
            errors.Add(e);
        }
        return found;
    }

    /// <param name="outputs">Null for failed jobs.</param>
    void Write(Job[] jobs, JobOutput?[] outputs)
    {
        // The client ignores case in keys and paths. The keys of packed assets are already in lowercase.
        var assets = new Dictionary<string, PackedAsset>();
        var files = new Dictionary<string, (SourceFile Source, byte[] Bytes)>(StringComparer.OrdinalIgnoreCase);
        for (int i = 0; i < jobs.Length; i++)
        {
            if (outputs[i] is not { } output)
                continue;
            var source = jobs[i].Sources[0];
            foreach (var (key, kind, bytes) in output.Assets)
            {
                var asset = new PackedAsset(key, kind, bytes, source);
                if (!assets.TryAdd(asset.Key, asset))
                    errors.Add(source.Error($"{key} is also made from {assets[asset.Key].Source.Path}"));
            }
            foreach (var (path, bytes) in output.Files)
            {
                if (!files.TryAdd(path, (source, bytes)))
                    errors.Add(source.Error($"{path} is also made from {files[path].Source.Path}"));
            }
        }
        var bundles = assets.Values.GroupBy(asset => asset.Bundle).ToArray();
        var changed = bundles.Where(packed.HasChanged).ToArray();
        // So would missing parts.
        if (errors.IsEmpty)
            Array.ForEach(bundles, CheckParts);
        if (errors.IsEmpty)
            packed.Write(bundles, changed, files.ToDictionary(file => file.Key, file => file.Value.Bytes));
    }

    /// <summary>The client loads a bundle without any others, so an asset can only use parts from its own bundle.</summary>
    void CheckParts(IGrouping<string, PackedAsset> bundle)
    {
        var names = bundle.Select(asset => asset.Name).ToHashSet();
        foreach (var asset in bundle.Where(asset => asset.Kind is not (AssetKind.Data or AssetKind.Picture or AssetKind.Sounds)))
        {
            CatchErrors(asset.Source, () =>
            {
                var parts = new AssetParts(asset.Name);
                AssetReader.For(asset.Kind).Decode(asset.Name, asset.Bytes, parts);
                foreach (string part in parts.Names.Where(part => !names.Contains(part)))
                    throw asset.Source.Error($"{part} isn't in the bundle {bundle.Key}", part[(part.LastIndexOf('/') + 1)..]);
            });
        }
    }

    /// <summary>Runs an action. If it fails, the error is reported for the source file.</summary>
    void CatchErrors(SourceFile source, Action action)
    {
        try
        {
            action();
        }
        catch (SourceException e)
        {
            errors.Add(e);
        }
        catch (AssetException e)
        {
            errors.Add(source.Error(e.Message, e.Word));
        }
        catch (System.Text.Json.JsonException e)
        {
            errors.Add(source.Error(e.Message, (int)(e.LineNumber ?? 0) + 1));
        }
        catch (Exception e)
        {
            errors.Add(source.Error($"Packing this file failed: {e}"));
        }
    }
}
