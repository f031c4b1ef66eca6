using Engine;

namespace PallixResource;

/// <summary>The parts that players are dressed in.</summary>
public sealed partial class ResavatarpartListImp
{
    /// <summary>By the numbers that a player's icon is written with.</summary>
    public readonly Dictionary<int, Resavatarpart> ID2Dict = [];

    // By the part's slot, 1 to 5, and the sex.
    public List<Resavatarpart> m_Hair_MaleList = [];
    public List<Resavatarpart> m_Hair_FeMaleList = [];
    public List<Resavatarpart> m_Face_MaleList = [];
    public List<Resavatarpart> m_Face_FeMaleList = [];
    public List<Resavatarpart> m_Facial_MaleList = [];
    public List<Resavatarpart> m_Facial_FeMaleList = [];
    public List<Resavatarpart> m_Makeup_MaleList = [];
    public List<Resavatarpart> m_Makeup_FeMaleList = [];
    public List<Resavatarpart> m_Moustache_MaleList = [];
    public List<Resavatarpart> m_Moustache_FeMaleList = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (ID2Dict.ContainsKey(row.UID))
                Log.Error("重复的ID，需要检查");
            ID2Dict[row.UID] = row;
        }
        var parts = Rows.OrderBy(row => row.ID).ToLookup(row => (row.Part, IsMale: row.Sex == 0));
        (m_Hair_MaleList, m_Hair_FeMaleList) = OfSlot(1);
        (m_Face_MaleList, m_Face_FeMaleList) = OfSlot(2);
        (m_Facial_MaleList, m_Facial_FeMaleList) = OfSlot(3);
        (m_Makeup_MaleList, m_Makeup_FeMaleList) = OfSlot(4);
        (m_Moustache_MaleList, m_Moustache_FeMaleList) = OfSlot(5);

        (List<Resavatarpart>, List<Resavatarpart>) OfSlot(int slot) => ([.. parts[(slot, true)]], [.. parts[(slot, false)]]);
    }

    /// <exception cref="KeyNotFoundException">No part has that number.</exception>
    public Resavatarpart GetItemByUID(int UID) => ID2Dict[UID];

    /// <summary>What a role can wear in a slot.</summary>
    /// <param name="sex">0 is any.</param>
    public List<Resavatarpart> GetPart(int modID, int sex, int part) =>
    [
        .. Rows.Where(row => row.Part == part)
            .Where(row => row.Templateid == modID || row.Templateid == 0)
            .Where(row => sex == 0 || row.Sex == sex),
    ];
}
