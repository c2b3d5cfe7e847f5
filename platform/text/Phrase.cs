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
        if (before == BreakMark || Has(EndMarks, before) || Has(OpeningBrackets, after))
            return true;
        if (after == '♥')
            return false;
        if (after is 'お' or 'ご' && (IsKanji(later) || IsKatakana(later)))
            return true;
        if (!IsHiragana(before))
            return false;
        if (!IsHiragana(after))
        {
            bool insideWord = IsKanji(earlier) && IsKanji(after) && !Has(WordEndings, before);
            bool points = before == 'の' && Has(Demonstratives, earlier);
            return !IsDigit(earlier) && !Has(StemEndings, before) && !insideWord && !points;
        }
        if (IsKatakana(earlier) || Has("」』♥", earlier))
            return before == 'が' || (Has("はにのもとでへ", before) && !Has(Continuations, after));
        if (IsKanji(earlier))
            return before is 'の' or 'へ' && !Has(Continuations, after);
        return (earlier, before) is ('っ', 'て') or ('ん', 'で') && !Has("いきくすもはかおみしるらのねよ", after);
    }

    static bool Has(string set, int letter) => letter is > 0 and <= char.MaxValue && set.Contains((char)letter);

    static bool IsHiragana(int letter) => letter is >= 0x3041 and <= 0x309F;

    static bool IsKatakana(int letter) => letter is >= 0x30A1 and <= 0x30FF and not '・';

    static bool IsKanji(int letter) => letter is (>= 0x4E00 and <= 0x9FFF) or '々';

    static bool IsDigit(int letter) => letter is (>= '0' and <= '9') or (>= '０' and <= '９');
}
