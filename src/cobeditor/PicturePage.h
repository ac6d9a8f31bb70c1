#pragma once

#include "cobeditor/CobPage.h"

class PictureView;
class wxButton;
class WrappedLabel;

/// The picture that the games show of an agent when it is injected.
class PicturePage : public CobPage
{
public:
    PicturePage(wxWindow* parent, CobPageHost& host);

    void ShowItem(const CobItem& item) override;

private:
    CobAgent* GetAgent() const;
    void OnPictureImport();
    void OnPictureExport();
    void OnPictureClear();
    void Replace(CobImage picture);

    CobItem m_item;
    WrappedLabel* m_size;
    PictureView* m_picture;
    wxButton* m_export;
    wxButton* m_clear;
};
