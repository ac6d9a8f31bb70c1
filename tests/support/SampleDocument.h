#pragma once

#include "ui/DocumentKind.h"
#include "ui/DocumentPanel.h"

/// A document of a kind of its own that does as it is told.
class SampleDocument : public DocumentPanel
{
public:
    explicit SampleDocument(wxWindow* parent, const wxString& title = "toy.cob", int number = -1)
        : DocumentPanel(parent), m_title(title), m_number(number)
    {}

    static const DocumentKind kKind;

    const DocumentKind& GetKind() const override { return kKind; }
    wxString GetCaption() const override { return m_title; }
    wxString GetFilePath() const override { return path; }
    int GetNumber() const override { return m_number; }
    void GoToLine(int line) override { shownLines.push_back(line); }

    bool Load(const wxString& file, wxString& error) override
    {
        path = file;
        return Read(error);
    }
    bool Reload(wxString& error) override { return Read(error); }
    bool Save(SaveFailure& failure) override
    {
        ++saves;
        isModified = !isWritable;
        failure = {"damaged"};
        return isWritable;
    }
    void SaveAs() override { path = "/chosen.cob"; }
    bool IsModified() const override { return isModified; }
    void SetModified(bool modified) override { isModified = modified; }
    bool PromptSaveIfModified() override { return mayClose; }
    void CloseDependentEditors() override { hasEditors = false; }
    bool IsOwnerOf(const DocumentPanel& document) const override { return &document == part; }
    void ApplyTheme(const ThemeColors&) override {}

    wxString path = "/toy.cob";
    bool isReadable = true;
    bool isWritable = true;
    bool isModified = false;
    bool mayClose = true;
    bool hasEditors = true;
    int saves = 0;
    const DocumentPanel* part = nullptr; ///< another document that shows a part of this one
    std::vector<int> shownLines;

private:
    bool Read(wxString& error) const
    {
        error = "damaged";
        return isReadable;
    }

    static constexpr std::string_view kExtensions[] = {"cob", "rcb"};
    const wxString m_title;
    const int m_number;
};

inline const DocumentKind SampleDocument::kKind = {
    .word = "toy",
    .extensions = kExtensions,
    .make = [](wxWindow* parent, IAppFrame&, int) -> DocumentPanel* { return new SampleDocument(parent); },
};
