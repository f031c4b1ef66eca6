/*
 * Lists sample sentences in many scripts below each other, using the base class to lay them out
 * and draw them.
 */
namespace Scenes;

/// <summary>The scripts of many languages: fallback fonts, joined Arabic letters, stacked Thai marks, both directions.</summary>
public sealed class Scripts : TextScene
{
    protected override void AddTexts()
    {
        string[] texts =
        [
            "English: a fire keeps the night away, and friends come to it.",
            "Español, Français, Türkçe: ¿señor? œuvre, ğüşiöç İı",
            "Русский: огонь отгоняет ночь, и друзья идут на свет.",
            "中文：火堆驱走黑夜，朋友们都来了。（第25天）",
            "日本語：焚き火が夜を遠ざけ、仲間が集まる。",
            "한국어: 모닥불이 밤을 쫓고 친구들이 모입니다.",
            "ไทย: กองไฟไล่ความมืด ผู้ใหญ่ที่นี่ดื่มน้ำ",
            "العربية: النار تبعد الليل، ويأتي الأصدقاء (اليوم 25).",
            "Mixed: the word النار means fire, 火 too, 100%.",
            "[b]Bold: огонь 火堆 النار[/b] [i]italic: огонь 火堆[/i]",
        ];
        // Add returns the lower edge of the text, so a line that a fallback font makes taller
        // pushes the next ones down instead of running into them.
        float y = 12;
        foreach (string text in texts)
            y = Add(16, y, text) + 12;
    }
}
