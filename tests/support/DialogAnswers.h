#pragma once

#include <gtest/gtest.h>
#include <wx/modalhook.h>
#include <wx/msgdlg.h>

#include <functional>
#include <utility>
#include <vector>

/// Answers the dialogs that come up while it lives, one after the other, and remembers what they said. A dialog that
/// nobody expects is closed like one that the user closes with Escape, and fails the test.
class DialogAnswers : public wxModalDialogHook
{
public:
    /// Answers are wxID_YES, wxID_OK and so on.
    explicit DialogAnswers(std::vector<int> answers = {}) : m_answers(std::move(answers)) { Register(); }
    ~DialogAnswers() override { EXPECT_EQ(texts.size(), m_answers.size()) << "Not every dialog came up"; }

    std::vector<wxString> texts; ///< title and message of each dialog
    bool isYesDefault = false;   ///< whether Return, meant for something else, answers one of them with "Yes"
    std::function<void()> onDialog = [] {};

protected:
    int Enter(wxDialog* dialog) override
    {
        const auto* box = dynamic_cast<wxMessageDialogBase*>(dialog);
        texts.push_back(dialog->GetTitle() + ": " + (box ? box->GetMessage() : wxString()));
        isYesDefault |= box && (box->GetMessageDialogStyle() & (wxYES | wxNO_DEFAULT | wxCANCEL_DEFAULT)) == wxYES;
        onDialog();
        if (texts.size() <= m_answers.size())
            return m_answers[texts.size() - 1];
        ADD_FAILURE() << "Unexpected dialog: " << texts.back();
        return wxID_CANCEL;
    }

private:
    std::vector<int> m_answers;
};
