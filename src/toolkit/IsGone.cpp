#include "toolkit/IsGone.h"

#include "core/FileUtil.h"
#include "toolkit/PatientLook.h"

bool IsGone(const wxString& path)
{
    if (path.empty())
        return false;
    static PatientLook<bool> looks;
    const auto isGone = [](const std::filesystem::path& file) {
        std::error_code error;
        return !std::filesystem::exists(file, error);
    };
    return looks.Ask(FileUtil::ToNativePath(path), isGone).value_or(false);
}
