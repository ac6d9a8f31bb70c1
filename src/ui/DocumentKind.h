#pragma once

#include <optional>
#include <span>
#include <string_view>

class wxString;
class DocumentPanel;
class IAppFrame;
class wxWindow;

/// How a kind of document appears where recovery copies are kept and offered.
struct RecoveryNames
{
    const char* prefix; ///< of the copies of untitled documents
    const char* title;  ///< of the question about an untitled document
};

/// A kind of document: the files that it opens, and how its panel is made.
struct DocumentKind
{
    const char* word = "";                        ///< what questions call such a document; empty for scripts
    std::span<const std::string_view> extensions; ///< in lower case, without a dot
    /// The number, from 0, tells the documents of this kind apart in one window.
    DocumentPanel* (*make)(wxWindow* parent, IAppFrame& frame, int number);
    std::optional<RecoveryNames> recovery = std::nullopt; ///< for the kinds whose unsaved changes are kept
    /// For files that are only read: makes a document of another kind from one, instead of `make`. False, with a whole
    /// message to show, when the file can't be read.
    bool (*import)(IAppFrame& frame, const wxString& path, wxString& error) = nullptr;
};
