#pragma once

#include "core/GameVersion.h"
#include "ui/DocumentPanel.h"
#include "ui/Services.h"

#include <wx/string.h>

#include <memory>
#include <string>
#include <vector>

class CaosEditorPanel;
class IAppFrame;
class ScriptOwner;
class ContainerFile;
enum class ContainerKind : int;
struct ContainerScript;

/// Why a script is saved: messages of failures differ.
enum class SaveOccasion
{
    Command,
    Closing,
};

/// A place where scripts live. An editor's text came from there, and saving puts it back.
///
/// A script of the running game has none: it is saved as a file, or sent to the game.
class ScriptSource
{
public:
    virtual ~ScriptSource() = default;

    virtual ScriptSourceKind GetKind() const { return ScriptSourceKind::OtherSource; }

    /// What the status bar and questions call the place.
    virtual wxString GetLabel() const = 0;
    /// The file that holds this script and nothing else.
    virtual wxString GetOwnFile() const { return {}; }
    /// The file that holds it among others.
    virtual wxString GetSharedFile() const { return {}; }
    /// The files to be watched for changes by other programs.
    virtual std::vector<wxString> GetWatchedFiles() const { return {}; }
    /// Whether the place keeps a remove script of its own beside the others.
    virtual bool HasRemoveScript() const { return false; }

    virtual bool CanReload() const { return true; }
    /// Puts the place's text into the editor. False, with an error to show, when it can't be read; then nothing has
    /// changed.
    virtual bool Reload(CaosEditorPanel& editor, wxString& error) = 0;

    /// Whether scripts can be put back there. Those of other places are saved as files.
    virtual bool CanSave() const { return true; }
    virtual bool Save(CaosEditorPanel& editor, wxString& error) = 0;
    virtual SaveFailure DescribeFailure(const CaosEditorPanel& editor, const wxString& error,
                                        SaveOccasion occasion) const = 0;

    /// The user edits the text.
    virtual void OnEdited() const {}
    /// The editor closes or becomes the editor of something else.
    virtual void OnLeft(CaosEditorPanel&) const {}
};

/// A file of its own.
class FileSource : public ScriptSource
{
public:
    explicit FileSource(const wxString& path) : m_path(path) {}

    wxString GetLabel() const override { return m_path; }
    wxString GetOwnFile() const override { return m_path; }
    std::vector<wxString> GetWatchedFiles() const override { return {m_path}; }
    bool Reload(CaosEditorPanel& editor, wxString& error) override;
    bool Save(CaosEditorPanel& editor, wxString& error) override;
    SaveFailure DescribeFailure(const CaosEditorPanel& editor, const wxString& error,
                                SaveOccasion occasion) const override;

private:
    const wxString m_path;
};

/// One of the scripts of an object or agent file that isn't open as a document.
class ContainerSource : public ScriptSource
{
public:
    /// The text is the script as the file has it.
    ContainerSource(const wxString& path, const wxString& script, const wxString& text)
        : m_path(path), m_script(script), m_text(text)
    {}

    /// Whether this is the place of that script in that file.
    bool IsOf(const wxString& path, const wxString& script) const { return path == m_path && script == m_script; }

    /// A script of such a file as its editor shows it.
    static wxString LayOut(IAppFrame& frame, ContainerKind kind, const wxString& script);
    /// The game that has such files. Several have agent files: the current one then, if it is among them.
    static GameVersion GetGame(ContainerKind kind, GameVersion current);

    wxString GetLabel() const override { return m_path; }
    wxString GetSharedFile() const override { return m_path; }
    bool HasRemoveScript() const override { return true; }
    bool Reload(CaosEditorPanel& editor, wxString& error) override;
    /// Refuses once when the file has another version of the script by now.
    bool Save(CaosEditorPanel& editor, wxString& error) override;
    SaveFailure DescribeFailure(const CaosEditorPanel& editor, const wxString& error,
                                SaveOccasion occasion) const override;

private:
    const ContainerScript* FindIn(const ContainerFile& container) const;

    const wxString m_path;
    const wxString m_script;
    wxString m_text; ///< of the script as the file had it last
};

/// An open document that holds the script.
class DocumentSource : public ScriptSource
{
public:
    explicit DocumentSource(ScriptOwner& owner) : m_owner(owner) {}

    ScriptOwner& GetOwner() const { return m_owner; }

    wxString GetLabel() const override;
    bool HasRemoveScript() const override { return true; }
    bool CanReload() const override { return false; }
    bool Reload(CaosEditorPanel& editor, wxString& error) override;
    bool Save(CaosEditorPanel& editor, wxString& error) override;
    SaveFailure DescribeFailure(const CaosEditorPanel& editor, const wxString& error,
                                SaveOccasion occasion) const override;
    void OnEdited() const override;
    void OnLeft(CaosEditorPanel& editor) const override;

private:
    ScriptOwner& m_owner;
};

/// A file of the game's bootstrap folder, which holds many scripts.
class BootstrapSource : public ScriptSource
{
public:
    /// The script is UTF-8, as the file has it.
    BootstrapSource(const wxString& path, const std::string& script) : m_path(path) { SetScript(script); }
    /// The place of an editor that had this digest, in an earlier run of the program.
    static std::unique_ptr<BootstrapSource> FromDigest(const wxString& path, const std::string& digest);

    /// Whether the script in the file is still what it was when the editor last read or saved it. What another program
    /// has made of it since then isn't overwritten unasked.
    bool IsLastKnown(const std::string& script) const;
    void SetScript(const std::string& script);
    const std::string& GetDigest() const { return m_digest; }

    ScriptSourceKind GetKind() const override { return ScriptSourceKind::BootstrapFolder; }
    wxString GetLabel() const override { return m_path; }
    wxString GetSharedFile() const override { return m_path; }
    std::vector<wxString> GetWatchedFiles() const override { return {m_path}; }
    bool Reload(CaosEditorPanel& editor, wxString& error) override;
    bool Save(CaosEditorPanel& editor, wxString& error) override;
    SaveFailure DescribeFailure(const CaosEditorPanel& editor, const wxString& error,
                                SaveOccasion occasion) const override;

private:
    const wxString m_path;
    std::string m_digest; ///< of the script as the file had it last
};

/// A file that holds all scripts of a game. It is only read.
class DumpSource : public ScriptSource
{
public:
    explicit DumpSource(const wxString& path) : m_path(path) {}

    ScriptSourceKind GetKind() const override { return ScriptSourceKind::ScriptoriumFile; }
    wxString GetLabel() const override { return "scriptorium"; }
    wxString GetSharedFile() const override { return m_path; }
    std::vector<wxString> GetWatchedFiles() const override { return {m_path}; }
    bool Reload(CaosEditorPanel& editor, wxString& error) override;
    bool CanSave() const override { return false; }
    bool Save(CaosEditorPanel& editor, wxString& error) override;
    SaveFailure DescribeFailure(const CaosEditorPanel& editor, const wxString& error,
                                SaveOccasion occasion) const override;

private:
    const wxString m_path;
};
