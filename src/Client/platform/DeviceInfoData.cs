/*
 * Holds the values of one device, which InitialData fills from a comma-separated line by position.
 * It splits the line, checks the number of fields and only then assigns the properties, through
 * two local readers that turn unreadable numbers into 0. Until a call succeeds, numbers are 0 and
 * texts are empty.
 */
using System.Globalization;

namespace Game;

/// <summary>A device's specification, read from a line of text. The table of known devices has the same values.</summary>
[ForScripts]
public sealed class DeviceInfoData
{
    /// <summary>
    /// One more than the highest index read below, 18. Reading another field means raising this as
    /// well.
    /// </summary>
    const int FieldCount = 19;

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

    /// <summary>
    /// True only if the last field reads as the number 1; "true" is no number, so it gives false.
    /// </summary>
    public bool isFiveG { get; private set; }

    /// <param name="data">The values, separated by commas. Invalid numbers count as 0.</param>
    /// <returns>False if values are missing. Then nothing changes.</returns>
    public bool InitialData(string data)
    {
        // There is no quoting, so a comma inside a name would shift all later fields. Texts keep
        // their surrounding spaces.
        string[] fields = data.Split(',');
        // Checked before the first assignment, so a short line can't leave the object half filled.
        // Fields beyond the 19th are ignored.
        if (fields.Length < FieldCount)
            return false;
        (level, rank, grade, userRateRank, userRate) = (ReadInt(0), ReadInt(1), ReadFloat(2), ReadInt(3), ReadFloat(4));
        (phoneName, phoneType, company, cpuName, cpuType) = (fields[5], fields[6], fields[7], fields[8], fields[9]);
        (coreNum, cpuFrequency, ram, gpuName, gpuFrequency) = (ReadInt(10), ReadInt(11), ReadInt(12), fields[13], ReadInt(14));
        (bitWidth, resolution, aspectRatio, isFiveG) = (ReadInt(15), fields[16], ReadFloat(17), ReadInt(18) == 1);
        return true;

        // Accepts whole numbers only: "8" gives 8, but "2.5" or a value too large for an int gives
        // 0.
        int ReadInt(int field) => int.TryParse(fields[field], NumberStyles.Integer, CultureInfo.InvariantCulture, out int value) ? value : 0;

        // The invariant culture makes "1.78" read the same on systems that use a decimal comma.
        float ReadFloat(int field) => float.TryParse(fields[field], NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : 0;
    }
}
