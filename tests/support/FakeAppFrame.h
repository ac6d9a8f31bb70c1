#pragma once

#include "caos/CAOSReference.h"
#include "caos/CAOSSyntax.h"
#include "caos/ClassifierNames.h"
#include "caos/ValueDecodeInfo.h"
#include "connection/AsyncGameExecutor.h"
#include "connection/GameConnection.h"
#include "ui/DocumentKind.h"
#include "ui/Documents.h"
#include "ui/Pane.h"

#include <wx/frame.h>

#include <algorithm>
#include <utility>
#include <vector>

/// A main window without a window: it has the central objects and remembers what it was told. It holds only the
/// documents and panes that a test gives it.
class FakeAppFrame : public IAppFrame
{
public:
    GameVersion game = GameVersion::Creatures3;
    GameConnection connection;
    AsyncGameExecutor executor;
    CAOSSyntax syntax;
    CAOSReference reference;
    ClassifierNames classifierNames;
    ValueDecodeInfo valueDecodeInfo;
    WindowParts parts;

    wxFrame* frame = nullptr;
    std::vector<DocumentPanel*> documents;
    DocumentPanel* activeDocument = nullptr;
    std::vector<Pane*> panes;

    std::vector<wxString> errors;
    std::vector<std::pair<int, int>> errorLines; ///< of errors that lead to a line: document number and line
    std::vector<wxString> outputs;
    wxString statusConnection;
    wxString statusPosition;
    std::vector<wxString> savedFiles;
    std::vector<wxString> unreadFiles;
    std::vector<wxString> openedFiles;
    std::vector<GameVersion> gameChanges;
    std::vector<GameVersion> connections;
    int detections = 0;

    wxFrame* GetFrame() override { return frame; }
    WindowParts& GetParts() override { return parts; }

    std::vector<DocumentPanel*> GetDocuments() const override { return documents; }
    DocumentPanel* GetActiveDocument() const override { return activeDocument; }
    DocumentPanel& MakeDocument(const DocumentKind& kind) override { return *kind.make(frame, *this, m_created++); }
    void AddDocument(DocumentPanel& document, bool) override
    {
        documents.push_back(&document);
        activeDocument = &document;
    }
    void RemoveDocument(DocumentPanel& document) override
    {
        std::erase(documents, &document);
        activeDocument = documents.empty() ? nullptr : documents.back();
        document.OnRemoved();
        delete &document;
    }
    void ActivateDocument(DocumentPanel& document) override { activeDocument = &document; }
    void OnDocumentChanged(DocumentPanel&) override {}

    std::vector<Pane*> GetPanes() const override { return panes; }
    Pane* NeedPane(const std::type_info& type) override
    {
        const auto found = std::ranges::find_if(panes, [&](const Pane* pane) { return typeid(*pane) == type; });
        return found == panes.end() ? nullptr : *found;
    }
    void ShowPane(Pane&, bool) override {}
    void RaisePane(Pane&) override {}
    bool IsPaneShown(const Pane&) const override { return true; }

    void AppendErrorLine(const wxString& text, int documentNumber, int line) override
    {
        errors.push_back(text);
        if (documentNumber >= 0)
            errorLines.emplace_back(documentNumber, line);
    }
    void AppendOutput(const wxString& text) override { outputs.push_back(text); }
    void ClearErrors() override
    {
        errors.clear();
        errorLines.clear();
    }
    void SetStatusText(StatusField field, const wxString& text) override
    {
        if (field == StatusField::Connection)
            statusConnection = text;
        if (field == StatusField::Position)
            statusPosition = text;
    }

    void OpenFile(const wxString& path) override { openedFiles.push_back(path); }
    void NoteFileSaved(const wxString& path) override { savedFiles.push_back(path); }
    void NoteFileUnread(const wxString& path) override { unreadFiles.push_back(path); }
    wxString GetKnownFileVersion(const wxString&) override { return {}; }
    bool ConfirmOverwrite(const wxString&) override { return true; }
    void ApplyTheme() override {}
    void ApplyZoom(int) override {}
    void ApplyEditorSettings() override {}

    CAOSSyntax& GetSyntax() override { return syntax; }
    ClassifierNames& GetClassifierNames() override { return classifierNames; }
    CAOSReference& GetReference() override { return reference; }
    ValueDecodeInfo& GetValueDecodeInfo() override { return valueDecodeInfo; }

    GameConnection& GetConnection() override { return connection; }
    AsyncGameExecutor& GetAsyncExecutor() override { return executor; }
    void WhenConnected(std::function<void()>, std::function<void(NotSent)>) override {}
    bool EnsureGameConnection() override { return false; }
    bool HasContextTagSupport() const override { return false; }
    bool IsCommunityEditionEngine() const override { return false; }
    GameVersion GetGameVersion() const override { return game; }
    void OnGameChanged(GameVersion version) override
    {
        if (version == game)
            return;
        game = version;
        gameChanges.push_back(version);
    }
    void OnConnectionEstablished(GameVersion version) override
    {
        game = version;
        connections.push_back(version);
    }
    void RedetectGame() override { ++detections; }

private:
    int m_created = 0;
};
