namespace Platform;

/// <summary>Where phrases of Japanese running text end, told by the letters alone.</summary>
static class Phrase
{
    /// <summary>Unseen: a writer wants it to be possible to break there.</summary>
    internal const int BreakMark = 0x200B;

    const string Enders = " 　、。！？…♪を";
    const string Openers = "「『（【[";

    /// <summary>Verb stems and prefixes, which go on in kanji.</summary>
    const string GoesOn = "りしきちみんけせおご";

    /// <summary>Particles and endings after which the next kanji begins a word: 引き継ぎ is one.</summary>
    const string EndsWord = "はがにのもとでへやるた";

    /// <summary>この, その, あの and どの belong to what follows.</summary>
    const string Pointers = "こそあど";

    /// <summary>What continues a particle or belongs to an ending.</summary>
    const string Continues = "はもがのすしきっなよでにとをらいあみじ";

    /// <summary>Whether one ends between the second and the third of four letters in a row; 0 stands for none.</summary>
    internal static bool Ends(int earlier, int before, int after, int later)
    {
        if (before == BreakMark || Has(Enders, before) || Has(Openers, after))
            return true;
        if (after == '♥')
            return false;
        if (after is 'お' or 'ご' && (IsKanji(later) || IsKatakana(later)))
            return true;
        if (!IsHiragana(before))
            return false;
        if (!IsHiragana(after))
        {
            bool insideWord = IsKanji(earlier) && IsKanji(after) && !Has(EndsWord, before);
            bool points = before == 'の' && Has(Pointers, earlier);
            return !IsDigit(earlier) && !Has(GoesOn, before) && !insideWord && !points;
        }
        if (IsKatakana(earlier) || Has("」』♥", earlier))
            return before == 'が' || (Has("はにのもとでへ", before) && !Has(Continues, after));
        if (IsKanji(earlier))
            return before is 'の' or 'へ' && !Has(Continues, after);
        return (earlier, before) is ('っ', 'て') or ('ん', 'で') && !Has("いきくすもはかおみしるらのねよ", after);
    }

    static bool Has(string set, int letter) => letter is > 0 and <= char.MaxValue && set.Contains((char)letter);

    static bool IsHiragana(int letter) => letter is >= 0x3041 and <= 0x309F;

    static bool IsKatakana(int letter) => letter is >= 0x30A1 and <= 0x30FF and not '・';

    static bool IsKanji(int letter) => letter is (>= 0x4E00 and <= 0x9FFF) or '々';

    static bool IsDigit(int letter) => letter is (>= '0' and <= '9') or (>= '０' and <= '９');
}
