#pragma once

class IAppFrame;

/// The commands that change or copy the active script's text.
class EditCommands
{
public:
    explicit EditCommands(IAppFrame& frame);

    enum class Clipboard
    {
        Cut,
        Copy,
        Paste,
        SelectAll,
        Undo,
        Redo,
    };
    /// Acts on the text field that has the focus, otherwise on the active script.
    void Do(Clipboard operation);
    /// Whether there is anything that `Do` could act on.
    bool CanDo() const;

    void GoToLine();
    void IndentBlock(int direction);
    void CommentBlock();
    void UncommentBlock();
    void Reformat();
    void SendToCommandLine();
    void CopyAsSingleLine();
    void CopyAsHtml();

private:
    IAppFrame& m_frame;
};
