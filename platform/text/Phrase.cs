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

    /// <summary>Characters that continue a verb's te-form, as in している and やってくる.</summary>
    const string TeFormContinuations = "いきくすもはかおみしるらのねよ";

    const string Particles = "はにのもとでへ";

    /// <summary>Marks that end a noun: closing quotes, and the symbol for likes.</summary>
    const string NounEndMarks = "」』♥";

    /// <summary>
    /// Returns whether <paramref name="last"/> is the last character of a phrase. The parameters are four consecutive
    /// characters. Missing ones are 0.
    /// </summary>
    internal static bool IsPhraseEnd(int beforeLast, int last, int next, int afterNext)
    {
        if (last == BreakMark || Contains(EndMarks, last) || Contains(OpeningBrackets, next))
            return true;
        if (next == '♥')
            return false;

        bool isHonorificPrefix = (next is 'お' or 'ご') && (IsKanji(afterNext) || IsKatakana(afterNext));
        if (isHonorificPrefix)
            return true;

        if (!IsHiragana(last))
            return false;
        return IsHiragana(next)
            ? IsPhraseEndBetweenHiragana(beforeLast, last, next)
            : IsPhraseEndAfterHiragana(beforeLast, last, next);
    }

    static bool IsPhraseEndAfterHiragana(int beforeLast, int last, int next)
    {
        bool isInsideWord = IsKanji(beforeLast) && IsKanji(next) && !Contains(WordEndings, last);
        bool isDemonstrative = last == 'の' && Contains(Demonstratives, beforeLast);
        return !IsDigit(beforeLast) && !Contains(StemEndings, last) && !isInsideWord && !isDemonstrative;
    }

    /// <summary>
    /// Between two hiragana, a phrase ends only after a particle that follows a noun, or after a verb's te-form.
    /// </summary>
    static bool IsPhraseEndBetweenHiragana(int beforeLast, int last, int next)
    {
        bool isContinued = Contains(Continuations, next);
        bool followsNoun = IsKatakana(beforeLast) || Contains(NounEndMarks, beforeLast);
        if (followsNoun)
            return last == 'が' || (Contains(Particles, last) && !isContinued);

        // After a kanji, only の and へ are always particles. Others may be part of the word, as in 特に.
        if (IsKanji(beforeLast))
            return (last is 'の' or 'へ') && !isContinued;

        bool isTeForm = (beforeLast, last) is ('っ', 'て') or ('ん', 'で');
        return isTeForm && !Contains(TeFormContinuations, next);
    }

    static bool Contains(string set, int codepoint) => codepoint is > 0 and <= char.MaxValue && set.Contains((char)codepoint);

    static bool IsHiragana(int codepoint) => codepoint is >= 0x3041 and <= 0x309F;

    static bool IsKatakana(int codepoint) => codepoint is >= 0x30A1 and <= 0x30FF and not '・';

    static bool IsKanji(int codepoint) => codepoint is (>= 0x4E00 and <= 0x9FFF) or '々';

    static bool IsDigit(int codepoint) => codepoint is (>= '0' and <= '9') or (>= '０' and <= '９');
}
