using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>Keeps passwords, codes and tokens out of texts that are logged.</summary>
[NotReplaceable]
public static class Secrets
{
    /// <summary>Parts of the keys behind which they stand, in small letters and without underscores.</summary>
    static readonly string[] marks =
        ["token", "password", "passwrd", "pwd", "verifycode", "confirmcode", "pfkey", "sign", "secret"];

    static readonly JsonDocumentOptions strict = new() { AllowDuplicateProperties = false };

    /// <summary>Leaves out who asks at an address, and what; and of JSON as <see cref="HideInJson"/>.</summary>
    public static string Hide(string text)
    {
        if (text.AsSpan().TrimStart() is ['{' or '[', ..])
            return HideInJson(text);
        return text.Contains("://") && Uri.TryCreate(text, UriKind.Absolute, out var address)
            ? address.GetComponents(UriComponents.SchemeAndServer | UriComponents.Path, UriFormat.UriEscaped)
            : text;
    }

    /// <summary>Leaves out what stands behind such keys, however deep.</summary>
    public static string HideInJson(string text)
    {
        try
        {
            var json = JsonNode.Parse(text, documentOptions: strict)!;
            HideIn(json);
            return Json.Write(json);
        }
        catch (JsonException)
        {
            return $"({text.Length} letters that are no JSON)";
        }
    }

    static void HideIn(JsonNode? json)
    {
        switch (json)
        {
            case JsonObject values:
                foreach (var (key, value) in values.ToArray())
                {
                    string plain = key.Replace("_", "").ToLowerInvariant();
                    if (marks.Any(plain.Contains))
                        values.Remove(key);
                    else
                        HideIn(value);
                }
                break;
            case JsonArray list:
                foreach (var value in list.ToArray())
                    HideIn(value);
                break;
            case JsonValue value when value.GetValueKind() == JsonValueKind.String:
                value.ReplaceWith(Hide(value.GetValue<string>()));
                break;
        }
    }
}
