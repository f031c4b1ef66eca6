using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>Removes passwords, codes and tokens from texts for the log.</summary>
[NotReplaceable]
public static class Secrets
{
    /// <summary>Parts of the JSON keys whose values are secret, in lowercase and without underscores.</summary>
    static readonly string[] secretKeys =
        ["token", "password", "passwrd", "pwd", "verifycode", "confirmcode", "pfkey", "sign", "secret"];

    static readonly JsonDocumentOptions strict = new() { AllowDuplicateProperties = false };

    /// <summary>Removes user and query from a web address, and secrets from JSON.</summary>
    public static string Hide(string text)
    {
        if (text.AsSpan().TrimStart() is ['{' or '[', ..])
            return HideInJson(text);
        return text.Contains("://") && Uri.TryCreate(text, UriKind.Absolute, out var address)
            ? address.GetComponents(UriComponents.SchemeAndServer | UriComponents.Path, UriFormat.UriEscaped)
            : text;
    }

    /// <summary>Removes the values of secret keys at any depth.</summary>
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
            return $"({text.Length} characters of invalid JSON)";
        }
    }

    static void HideIn(JsonNode? json)
    {
        switch (json)
        {
            case JsonObject values:
                foreach (var (key, value) in values.ToArray())
                {
                    string normalizedKey = key.Replace("_", "").ToLowerInvariant();
                    if (secretKeys.Any(normalizedKey.Contains))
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
