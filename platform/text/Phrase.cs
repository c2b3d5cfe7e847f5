namespace Platform;

/// <summary>
/// Finds the ends of phrases in Japanese text, where lines should break. It doesn't use a dictionary, only rules for
/// neighboring characters.
/// </summary>
static class Phrase
{
    /// <summary>Zero-width space. Writers use it to mark where a line may break.</summary>
    internal const int BreakMark = 0x200B;

    const string EndMarks = " 　、。！？…♪を";
    const string OpeningBrackets = "「『（【[";

    /// <summary>Last characters of verb stems and prefixes. A kanji after them belongs to the same word.</summary>
    const string StemEndings = "りしきちみんけせおご";

    /// <summary>Particles and verb endings. Other hiragana between two kanji are inside a word, as in 引き継ぎ.</summary>
    const string WordEndings = "はがにのもとでへやるた";

    /// <summary>First characters of この, その, あの and どの, which belong to the word after them.</summary>
    const string Demonstratives = "こそあど";

    /// <summary>Characters that continue the particle or ending before them, as in には and です.</summary>
    const string Continuations = "はもがのすしきっなよでにとをらいあみじ";

    /// <summary>
    /// Returns whether a phrase ends between the second and third of four consecutive characters. 0 stands for a
    /// missing character.
    /// </summary>
    internal static bool EndsBetween(int earlier, int before, int after, int later)
    {
        if (before == BreakMark || Contains(EndMarks, before) || Contains(OpeningBrackets, after))
            return true;
        if (after == '♥')
            return false;
        if (after is 'お' or 'ご' && (IsKanji(later) || IsKatakana(later)))
            return true;
        if (!IsHiragana(before))
            return false;
        return IsHiragana(after)
            ? EndsBetweenHiragana(earlier, before, after)
            : EndsAfterLastHiragana(earlier, before, after);
    }

    static bool EndsAfterLastHiragana(int earlier, int before, int after)
    {
        bool isInsideWord = IsKanji(earlier) && IsKanji(after) && !Contains(WordEndings, before);
        bool isDemonstrative = before == 'の' && Contains(Demonstratives, earlier);
        return !IsDigit(earlier) && !Contains(StemEndings, before) && !isInsideWord && !isDemonstrative;
    }

    /// <summary>
    /// Between two hiragana, a phrase ends only after a particle that follows a noun, or after a verb's te-form.
    /// </summary>
    static bool EndsBetweenHiragana(int earlier, int before, int after)
    {
        if (IsKatakana(earlier) || Contains("」』♥", earlier))
            return before == 'が' || (Contains("はにのもとでへ", before) && !Contains(Continuations, after));
        if (IsKanji(earlier))
            return before is 'の' or 'へ' && !Contains(Continuations, after);
        return (earlier, before) is ('っ', 'て') or ('ん', 'で') && !Contains("いきくすもはかおみしるらのねよ", after);
    }

    static bool Contains(string set, int codepoint) => codepoint is > 0 and <= char.MaxValue && set.Contains((char)codepoint);

    static bool IsHiragana(int codepoint) => codepoint is >= 0x3041 and <= 0x309F;

    static bool IsKatakana(int codepoint) => codepoint is >= 0x30A1 and <= 0x30FF and not '・';

    static bool IsKanji(int codepoint) => codepoint is (>= 0x4E00 and <= 0x9FFF) or '々';

    static bool IsDigit(int codepoint) => codepoint is (>= '0' and <= '9') or (>= '０' and <= '９');
}
