#pragma once

class DocumentPanel;
class IAppFrame;

/// Reads documents again from where they came from.
class DocumentReloader
{
public:
    explicit DocumentReloader(IAppFrame& frame);

    /// Reloads the active document. Asks first when it has unsaved changes.
    void ReloadActive();

    /// Reloads a document without asking. When its source can't be read, says so, leaves everything as it is and
    /// returns false.
    bool Reload(DocumentPanel& document);

private:
    bool MayDiscardChanges(const DocumentPanel& document) const;

    IAppFrame& m_frame;
};
