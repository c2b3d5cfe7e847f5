namespace Platform;

/// <summary>A part of a web page that takes up the full width, such as a paragraph, an image or a link.</summary>
/// <param name="Kind">Name of the child in the page template that the block is cloned from.</param>
/// <param name="Url">Target of a link, or address of an image.</param>
/// <param name="Amount">Right-aligned text at the end of a row.</param>
readonly record struct PageBlock(string Kind, string Text, string Url = "", string Amount = "");
