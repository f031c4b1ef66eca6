using System.Globalization;

namespace Game;

/// <summary>A device as a line of text describes it, with the same values as the table of known ones.</summary>
[ForScripts]
public sealed class DeviceInfoData
{
    const int Parts = 19;

    public int level { get; private set; }

    public int rank { get; private set; }

    public float grade { get; private set; }

    public int userRateRank { get; private set; }

    public float userRate { get; private set; }

    public string phoneName { get; private set; } = "";

    public string phoneType { get; private set; } = "";

    public string company { get; private set; } = "";

    public string cpuName { get; private set; } = "";

    public string cpuType { get; private set; } = "";

    public int coreNum { get; private set; }

    public int cpuFrequency { get; private set; }

    public int ram { get; private set; }

    public string gpuName { get; private set; } = "";

    public int gpuFrequency { get; private set; }

    public int bitWidth { get; private set; }

    public string resolution { get; private set; } = "";

    public float aspectRatio { get; private set; }

    public bool isFiveG { get; private set; }

    /// <param name="data">The values in their order, with commas between them. What is no number counts as 0.</param>
    /// <returns>False, and nothing changes, when there are too few.</returns>
    public bool InitialData(string data)
    {
        string[] parts = data.Split(',');
        if (parts.Length < Parts)
            return false;
        (level, rank, grade, userRateRank, userRate) = (Whole(0), Whole(1), Real(2), Whole(3), Real(4));
        (phoneName, phoneType, company, cpuName, cpuType) = (parts[5], parts[6], parts[7], parts[8], parts[9]);
        (coreNum, cpuFrequency, ram, gpuName, gpuFrequency) = (Whole(10), Whole(11), Whole(12), parts[13], Whole(14));
        (bitWidth, resolution, aspectRatio, isFiveG) = (Whole(15), parts[16], Real(17), Whole(18) == 1);
        return true;

        int Whole(int part) => int.TryParse(parts[part], NumberStyles.Integer, CultureInfo.InvariantCulture, out int value) ? value : 0;

        float Real(int part) => float.TryParse(parts[part], NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : 0;
    }
}
