#pragma once

#include "core/AutoRecovery.h"

#include <functional>

class IAppFrame;
class wxWindow;

namespace AutoRecovery {

/// Asks whether to recover a copy. It is deleted when the user explicitly declines, and only then. `what` names the
/// document within the question.
bool AskToRecover(wxWindow* parent, const wxString& what, const wxString& title, const RecoveryInfo& info);

/// Offers the documents of one kind that were never saved, one after the other. `word` names the kind within the
/// question, and may be empty. `open` shows a document and takes its copy over; when it can't, it returns false with an
/// error, which is shown, and the copy stays.
void OfferUntitled(IAppFrame& frame, const wxString& prefix, const wxString& word, const wxString& title,
                   const std::function<bool(const RecoveryInfo& info, wxString& error)>& open);

} // namespace AutoRecovery
