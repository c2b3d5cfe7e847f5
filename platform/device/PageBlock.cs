namespace Platform;

/// <summary>A block of a web page, as wide as the page.</summary>
/// <param name="Part">Name of the child in the page template that the block is cloned from.</param>
/// <param name="Url">Target of a link, or address of an image.</param>
/// <param name="Amount">Text at the right end of a row.</param>
readonly record struct PageBlock(string Part, string Text, string Url = "", string Amount = "");
