#pragma once

#include "core/AutoRecovery.h"

#include <optional>

class DocumentPanel;
class IAppFrame;
struct DocumentKind;

namespace AutoRecovery {

/// Offers the copies of a document's unsaved changes, one after the other, until the user wants one. A copy is deleted
/// when the user explicitly declines it, and only then.
std::optional<RecoveryInfo> OfferChanges(IAppFrame& frame, const DocumentKind& kind, const wxString& path);

/// Puts such a copy on top of the document that was opened from the path. Tells the user when it can't be read.
bool RecoverChanges(IAppFrame& frame, DocumentPanel& document, const RecoveryInfo& copy, const wxString& path);

/// Offers every document that was never saved, and opens those that the user wants. What can't be read stays.
void CheckUntitledRecovery(IAppFrame& frame);

} // namespace AutoRecovery
