#pragma once

#include "cobeditor/CobPage.h"
#include "cobeditor/CobPages.h"
#include "formats/CobEdit.h"
#include "support/FakeDocumentEditor.h"

class FakeCobEditor : public FakeDocumentEditor<CobPageHost, CobPages>
{
public:
    using FakeDocumentEditor::FakeDocumentEditor;

    wxString GetFilePath() const override { return {}; }
    std::optional<int> AddRequiredFile(int agent) override { return ::AddRequiredFile(document, agent, "new1.wav"); }
    void AddEmbeddedFile() override {}
    void RemoveFile(const CobItem& file) override
    {
        if (file.kind == CobItem::RequiredFile)
            RemoveRequiredFile(document, file.agent, file.index);
        else
            RemoveEmbeddedFile(document, file.index);
    }
};
