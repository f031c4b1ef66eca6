/*
 * Converts between rows of text and the zipped XML of a workbook. Write builds one sheet in
 * memory, then zips it together with the fixed parts; it stores each text inside its cell, so it
 * needs no table of shared strings. Read goes the other way, from the workbook part through its
 * relationships to the first sheet, and looks up shared strings if there are any. Row and column
 * numbers in the XML count from 1, while callers of both methods count from 0.
 */
using System.Globalization;
using System.IO.Compression;
using System.Xml.Linq;

namespace GKMap;

/// <summary>Reads and writes the text of spreadsheets in the Office Open XML format.</summary>
public static class Workbook
{
    // XML namespaces. The types of links begin with LinkKinds.
    const string Sheet = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
    const string Links = "http://schemas.openxmlformats.org/package/2006/relationships";
    const string LinkKinds = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";

    /// <summary>The parts that are the same in all workbooks with one sheet.</summary>
    static readonly (string Name, string Text)[] fixedParts =
    [
        ("[Content_Types].xml", """
            <Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
              <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
              <Override PartName="/xl/workbook.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>
              <Override PartName="/xl/worksheets/sheet1.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml"/>
            </Types>
            """),
        ("_rels/.rels", $"""
            <Relationships xmlns="{Links}"><Relationship Id="rId1" Type="{LinkKinds}/officeDocument" Target="xl/workbook.xml"/></Relationships>
            """),
        ("xl/_rels/workbook.xml.rels", $"""
            <Relationships xmlns="{Links}"><Relationship Id="rId1" Type="{LinkKinds}/worksheet" Target="worksheets/sheet1.xml"/></Relationships>
            """),
        ("xl/workbook.xml", $"""
            <workbook xmlns="{Sheet}" xmlns:r="{LinkKinds}"><sheets><sheet name="Sheet 1" sheetId="1" r:id="rId1"/></sheets></workbook>
            """),
    ];

    /// <exception cref="ArgumentException">A text contains characters that aren't valid in XML.</exception>
    public static byte[] Write(IEnumerable<IEnumerable<string>> rows)
    {
        // Must be an XNamespace: adding a name to the plain string would only join the two texts,
        // not give a qualified name.
        XNamespace main = Sheet;
        // The indices y and x start at 0, so the second cell of the first row gets the reference
        // "B1". The attribute xml:space keeps spaces at the ends of a text.
        var sheet = new XElement(main + "worksheet", new XElement(main + "sheetData", rows.Select((row, y) =>
            new XElement(main + "row", new XAttribute("r", y + 1), row.Select((text, x) =>
                new XElement(main + "c", new XAttribute("r", $"{ColumnName(x)}{y + 1}"), new XAttribute("t", "inlineStr"),
                    new XElement(main + "is", new XElement(main + "t", new XAttribute(XNamespace.Xml + "space", "preserve"), text))))))));
        var bytes = new MemoryStream();
        // The archive writes its directory when it is disposed, so this block has to end before
        // the bytes are taken.
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create, leaveOpen: true))
        {
            // The sheet is turned into text before any part is written, and invalid characters
            // throw here.
            foreach (var (name, text) in fixedParts.Append(("xl/worksheets/sheet1.xml", sheet.ToString(SaveOptions.DisableFormatting))))
            {
                // Disposed in each round, because a new entry can't be created while the previous
                // one is open.
                using var part = new StreamWriter(zip.CreateEntry(name).Open());
                part.Write("""<?xml version="1.0" encoding="UTF-8" standalone="yes"?>""" + "\n" + text);
            }
        }
        return bytes.ToArray();
    }

    /// <summary>Reads the cells of the first sheet, by row and column. Both count from 0.</summary>
    /// <exception cref="InvalidDataException">The file isn't a workbook.</exception>
    /// <exception cref="System.Xml.XmlException">The workbook is damaged.</exception>
    public static Dictionary<int, Dictionary<int, string>> Read(Stream file)
    {
        using var zip = new ZipArchive(file, ZipArchiveMode.Read);
        // Matches "r:id" but not "sheetId", whose local name is different. Without a sheet this is
        // null, and normally no relationship matches it.
        string? link = All(Part("xl/workbook.xml"), "sheet").FirstOrDefault()?.Attributes()
            .FirstOrDefault(attribute => attribute.Name.LocalName == "id")?.Value;
        string? path = All(Part("xl/_rels/workbook.xml.rels"), "Relationship")
            .FirstOrDefault(element => element.Attribute("Id")?.Value == link)?.Attribute("Target")?.Value;
        if (path == null)
            throw new InvalidDataException("The workbook has no sheet");
        // The position in this list is the index that cells use, so entries without text must stay
        // in it.
        var shared = zip.GetEntry("xl/sharedStrings.xml") == null ? [] : All(Part("xl/sharedStrings.xml"), "si").Select(TextIn).ToList();
        var rows = new Dictionary<int, Dictionary<int, string>>();
        int y = 0;
        // A target with a slash counts from the root of the archive, others from "xl/":
        // "worksheets/sheet1.xml" becomes "xl/worksheets/sheet1.xml".
        foreach (var row in All(Part(path.StartsWith('/') ? path[1..] : "xl/" + path), "row"))
        {
            // A row without a readable number follows the previous one, so after row 5 comes 6.
            y = int.TryParse(row.Attribute("r")?.Value, CultureInfo.InvariantCulture, out int number) ? number : y + 1;
            // Empty rows get an entry too, but rows missing from the sheet don't. A repeated
            // number replaces the earlier row.
            var cells = rows[y - 1] = [];
            int x = 0;
            foreach (var cell in All(row, "c"))
            {
                // "C7" gives 3, and a next cell without a reference gets 4.
                x = cell.Attribute("r") is { } name ? ColumnNumber(name.Value) : x + 1;
                cells[x - 1] = TextOf(cell, shared);
            }
        }
        return rows;

        XElement Part(string name)
        {
            using var part = (zip.GetEntry(name) ?? throw new InvalidDataException($"The workbook has no \"{name}\"")).Open();
            return XElement.Load(part);
        }
    }

    /// <summary>Ignores namespaces, because there are two for the same elements.</summary>
    static IEnumerable<XElement> All(XElement parent, string name) => parent.Descendants().Where(element => element.Name.LocalName == name);

    static string TextOf(XElement cell, List<string> shared)
    {
        string value = All(cell, "v").FirstOrDefault()?.Value ?? "";
        // A shared index that is unreadable or out of range gives an empty text. Numbers are
        // returned as they are stored, without their cell's format.
        return cell.Attribute("t")?.Value switch
        {
            "s" => int.TryParse(value, CultureInfo.InvariantCulture, out int index) ? shared.ElementAtOrDefault(index) ?? "" : "",
            "inlineStr" => TextIn(cell),
            _ => value,
        };
    }

    /// <summary>Joins the parts with different formatting, but leaves out phonetic hints.</summary>
    static string TextIn(XElement text) =>
        string.Concat(All(text, "t").Where(piece => piece.Parent!.Name.LocalName != "rPh").Select(piece => piece.Value));

    /// <summary>
    /// There is no letter for zero, hence the - 1: 25 gives "Z", 26 gives "AA", and 27 gives "A"
    /// for 27 / 26 - 1 = 0, then "B" for the remainder 1.
    /// </summary>
    static string ColumnName(int column) => (column < 26 ? "" : ColumnName(column / 26 - 1)) + (char)('A' + column % 26);

    /// <param name="cell">For example "AB12", which returns 28.</param>
    static int ColumnNumber(string cell) =>
        cell.TakeWhile(char.IsAsciiLetterUpper).Aggregate(0, static (sum, letter) => sum * 26 + letter - 'A' + 1);
}
