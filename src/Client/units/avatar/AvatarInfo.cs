using Engine.Graphics;
using PallixResource;
using Tovrin;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>The clothes and colours of a player's figure. Messages contain them as a short text.</summary>
    [ForScripts]
    public sealed class AvatarInfo
    {
        const string Prefix = "icon://";
        const int MaxPartType = 10;

        /// <summary>The text only contains parts of the types 1 to 6, and the colours below. All others have the role's defaults.</summary>
        const int PartsInText = 6;

        static readonly uint[] colorsInText = [0, 1, 5];

        public AvatarInfo() { }

        /// <summary>The default appearance of a role, or of the first role if this one is unknown.</summary>
        public AvatarInfo(int modId)
        {
            var tables = DBManager.Getinstance();
            var row = tables.GetResmainroleinfo(modId) ?? tables.GetResmainroleinfoList().Rows.FirstOrDefault();
            ModId = row?.ID ?? modId;
            if (row == null)
                return;
            int[] parts =
            [
                row.DefaultHair, row.DefaultFace, row.DefaultFacial, row.DefaultMakeup, row.DefaultBeard,
                row.DefaultHead, row.DefaultBody, row.DefaultHand, row.DefaultLeg, row.DefaultFeet,
            ];
            for (int i = 0; i < parts.Length; i++)
                Avatar[i + 1] = parts[i];
            // See AvatarColor for the numbers.
            AddColor(1, row.DefaultColor);
            AddColor(0, row.DefaultSkin);
            AddColor(4, row.DefaultColorMakeup);
            AddColor(5, row.DefaultColorBeard);
        }

        /// <summary>The appearance that the player has chosen.</summary>
        public AvatarInfo(Role_Base_Info role)
        {
            ModId = role.ModId;
            foreach (var chosen in role.Avatarstate)
            {
                if (chosen.State && PartOf(chosen.SkinId) is { Part: <= MaxPartType } part)
                    Avatar.TryAdd(part.Part, chosen.SkinId);
            }
            foreach (var color in role.Avatarcolor)
                AvatarColor[color.Part] = new Color(color.R / 255f, color.G / 255f, color.B / 255f);
        }

        public int ModId { get; set; }

        /// <summary>The id of each part, by its type from 1 to 10.</summary>
        public Dictionary<int, int> Avatar { get; } = [];

        /// <summary>0 is the skin, 1 the hair, 4 the makeup, 5 the beard.</summary>
        public Dictionary<uint, Color> AvatarColor { get; } = [];

        /// <summary>Missing or invalid parts are replaced by the role's defaults.</summary>
        public static AvatarInfo Parse(string icon)
        {
            byte[] bytes = new byte[icon.Length];
            Convert.TryFromBase64String(icon.Replace(Prefix, ""), bytes, out int length);
            Array.Resize(ref bytes, length);
            var info = new AvatarInfo(bytes.FirstOrDefault());
            var parts = DBManager.Getinstance().GetResavatarpartList().ID2Dict;
            for (int i = 0; i < PartsInText; i++)
            {
                int offset = 1 + 2 * i;
                if (offset + 1 >= bytes.Length)
                    return info;
                int uid = bytes[offset] | bytes[offset + 1] << 8;
                if (uid == 0)
                    continue;
                if (!parts.TryGetValue(uid, out var part))
                    return info;
                info.Avatar[part.Part] = part.ID;
            }
            for (int i = 0; i < colorsInText.Length; i++)
                info.AvatarColor[colorsInText[i]] = ReadColor(bytes, 1 + 2 * PartsInText + 3 * i);
            return info;
        }

        /// <summary>White if there aren't enough bytes.</summary>
        public static Color ReadColor(byte[] bytes, int start) => start + 3 > bytes.Length
            ? Color.White
            : new Color(bytes[start] / 255f, bytes[start + 1] / 255f, bytes[start + 2] / 255f);

        public static void WriteColor(List<byte> bytes, Color color) =>
            bytes.AddRange((byte)(color.R * 255), (byte)(color.G * 255), (byte)(color.B * 255));

        public string ToIcon()
        {
            var bytes = new List<byte> { (byte)ModId };
            for (int type = 1; type <= PartsInText; type++)
            {
                int uid = Avatar.TryGetValue(type, out int id) ? PartOf(id)?.UID ?? 0 : 0;
                bytes.AddRange((byte)uid, (byte)(uid >> 8));
            }
            foreach (uint slot in colorsInText)
                WriteColor(bytes, AvatarColor.GetValueOrDefault(slot, Color.White));
            return Prefix + Convert.ToBase64String([.. bytes]);
        }

        internal static Resavatarpart? PartOf(int id) => DBManager.Getinstance().GetResavatarpart(id);

        void AddColor(uint slot, int id)
        {
            if (DBManager.Getinstance().GetResavatarcolor(id) is { } color)
                AvatarColor[slot] = new Color(color.Red / 255f, color.Green / 255f, color.Blue / 255f);
        }
    }
}
