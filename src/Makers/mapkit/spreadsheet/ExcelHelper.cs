using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml;
using Engine;
using Game;

namespace GKMap;

/// <summary>A property that is a column of its record's spreadsheet.</summary>
/// <param name="description">What those who fill it read above it.</param>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ExcelCheckAttribute(string description) : Attribute
{
    public string Description { get; } = description;
}

/// <summary>A record that fits into a single cell.</summary>
public interface IExcelConverter
{
    string GetValue();

    /// <summary>What the text doesn't say stays as it is.</summary>
    void SetValue(string text);
}

/// <summary>Lets makers work on records in a spreadsheet: below five rows that explain the columns, each record has its own.</summary>
public sealed partial class ExcelHelper(string filename)
{
    const int HeadCount = 5;

    /// <summary>Why the last call failed; empty if it didn't.</summary>
    public string ErrorMsg { get; private set; } = "";

    /// <param name="records">All of one class.</param>
    public bool SetData(IReadOnlyList<object> records)
    {
        if (records.Count == 0)
            return Fail("传入数据集为空！");
        var columns = records[0].GetType().GetProperties()
            .Select(property => (Property: property, property.GetCustomAttribute<ExcelCheckAttribute>()?.Description))
            .Where(column => column.Description != null).ToList();
        if (columns.Count == 0)
            return Fail("未找到Excel标签对应属性！");
        List<IEnumerable<string>> rows =
        [
            columns.Select(column => column.Property.Name),
            columns.Select(column => column.Property.Name),
            columns.Select(column => column.Property.PropertyType.Name),
            columns.Select(_ => ""),
            columns.Select(column => column.Description!),
            .. records.Select(record => columns.Select(column => TextOf(column.Property.GetValue(record)))),
        ];
        try
        {
            SafeFile.Write(filename, Workbook.Write(rows));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            return Fail(e.Message);
        }
    }

    /// <returns>A record for each row; null if there is no such spreadsheet.</returns>
    public List<object>? GetData(Type type)
    {
        if (!File.Exists(filename))
        {
            Fail("Excel表未找到！");
            return null;
        }
        try
        {
            using var file = File.OpenRead(filename);
            var rows = Workbook.Read(file);
            var properties = rows.GetValueOrDefault(0, []).ToDictionary(cell => cell.Key, cell => type.GetProperty(cell.Value));
            return [.. rows.Where(row => row.Key >= HeadCount).Select(row => Read(row.Value))];

            object Read(Dictionary<int, string> cells)
            {
                object record = Activator.CreateInstance(type)!;
                foreach (var (column, text) in cells)
                {
                    if (text.Length > 0 && properties.GetValueOrDefault(column) is { CanWrite: true } property)
                        property.SetValue(record, ValueOf(text, property.PropertyType));
                }
                return record;
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidDataException or XmlException)
        {
            Fail(e.Message);
            return null;
        }
    }

    static string TextOf(object? value) => value switch
    {
        IExcelConverter record => $"{{{record.GetValue()}}}",
        IList list => string.Join(',', list.Cast<object>().Select(TextOf)),
        _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
    };

    /// <summary>A number that is none counts as 0, and so on: people type these texts.</summary>
    static object ValueOf(string text, Type type)
    {
        if (type == typeof(string))
            return text;
        if (type == typeof(bool))
            return text == "1" || text.Equals("true", StringComparison.OrdinalIgnoreCase);
        if (type == typeof(int))
            return int.TryParse(text, NumberStyles.Integer | NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out int number) ? number : 0;
        if (type.IsEnum)
            return Enum.TryParse(type, text, ignoreCase: true, out object? known) ? known : Enum.ToObject(type, 0);
        object made = Activator.CreateInstance(type)!;
        if (made is IExcelConverter record)
            record.SetValue(text.Trim().TrimStart('{').TrimEnd('}'));
        else if (made is IList list)
        {
            var element = type.GetGenericArguments()[0];
            var parts = typeof(IExcelConverter).IsAssignableFrom(element) ? Records().Matches(text).Select(found => found.Value) : text.Split(',');
            foreach (string part in parts)
                list.Add(ValueOf(part, element));
        }
        return made;
    }

    [GeneratedRegex(@"\{[^{}]*\}")]
    private static partial Regex Records();

    bool Fail(string why)
    {
        ErrorMsg = why;
        return false;
    }
}
