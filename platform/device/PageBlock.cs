namespace Platform;

/// <summary>A part of a page from edge to edge.</summary>
/// <param name="Part">The child of the page's template that it looks like.</param>
/// <param name="Text">What is written in it.</param>
/// <param name="Url">Where a link leads, or where a picture lies.</param>
/// <param name="Amount">What stands at the end of a row.</param>
readonly record struct PageBlock(string Part, string Text, string Url = "", string Amount = "");
