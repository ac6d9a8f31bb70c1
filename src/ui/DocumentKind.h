#pragma once

#include <span>
#include <string_view>

class DocumentPanel;
class IAppFrame;
class wxWindow;

/// A kind of document: the files that it opens, and how its panel is made.
struct DocumentKind
{
    std::span<const std::string_view> extensions; ///< in small letters, without a dot
    /// The number, from 0, tells the documents of this kind apart in one window.
    DocumentPanel* (*make)(wxWindow* parent, IAppFrame& frame, int number);
};
