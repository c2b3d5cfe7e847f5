namespace Velmira.Packer;

/// <summary>The colors of notes, in the order of their sprites.</summary>
enum NoteColor { Pink, Blue, Yellow, Green, Purple, Orange }
