/*
 * Stores each job's output as one bundle file named after its fingerprint, a SHA-256 of the
 * version, the job's name and its sources. Get returns the stored output if that file exists, and
 * otherwise runs the job and stores the result. A changed input is noticed only because it leads
 * to another file name, so outdated files stay until KeepOnly deletes them.
 */
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Assets;

namespace Packer;

/// <summary>Stores the output of jobs until one of their sources or the packer changes.</summary>
/// <param name="version">Changes with the packer's code.</param>
public sealed class JobCache(string folder, string version)
{
    const string AssetPrefix = "asset:";
    const string FilePrefix = "file:";

    readonly string folder = Path.Combine(folder, "jobs");

    /// <summary>Returns a text that changes with everything that the job depends on.</summary>
    public string Fingerprint(Job job)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(Encoding.UTF8.GetBytes($"{version}\n{job.Name}\n"));
        foreach (var source in job.Sources)
        {
            // The length marks where a source ends, so moving bytes from one source to the next
            // changes the hash. The order of the sources counts too.
            hash.AppendData(Encoding.UTF8.GetBytes($"{source.Path}\n{source.Bytes.Length}\n"));
            hash.AppendData(source.Bytes);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    public JobOutput Get(Job job, string fingerprint)
    {
        string path = Path.Combine(folder, fingerprint);
        var output = new JobOutput();
        if (File.Exists(path))
        {
            Read(path, output);
            return output;
        }
        // If the job throws, nothing is stored and the next call runs it again.
        job.Make(output);
        Write(path, output);
        return output;
    }

    /// <summary>Deletes the output of all jobs without one of these fingerprints.</summary>
    public void KeepOnly(IEnumerable<string> fingerprints)
    {
        var kept = fingerprints.ToHashSet();
        // The folder may not exist yet, and GetFiles would throw then.
        foreach (string path in Directory.Exists(folder) ? Directory.GetFiles(folder) : [])
        {
            if (!kept.Contains(Path.GetFileName(path)))
                File.Delete(path);
        }
    }

    static void Read(string path, JobOutput output)
    {
        using var file = BundleFile.Open(path);
        foreach (var entry in file.Entries.Values)
        {
            // Names without the asset prefix are taken as files and lose five characters, so Write
            // must use no third prefix.
            if (entry.Name.StartsWith(AssetPrefix))
                output.AddAsset(entry.Name[AssetPrefix.Length..], entry.Kind, file.Read(entry));
            else
                output.AddFile(entry.Name[FilePrefix.Length..], file.Read(entry));
        }
    }

    static void Write(string path, JobOutput output)
    {
        var file = new MemoryStream();
        BundleFile.Write(file, [
            .. output.Assets.Select(asset => (AssetPrefix + asset.Name, asset.Kind, asset.Bytes)),
            .. output.Files.Select(plain => (FilePrefix + plain.Name, AssetKind.Data, plain.Bytes)),
        ]);
        // The buffer can be longer than what was written, so only the first Length bytes are
        // stored.
        SafeFile.Write(path, file.GetBuffer().AsSpan(0, (int)file.Length));
    }
}
