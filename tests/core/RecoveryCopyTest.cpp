#include "core/RecoveryCopy.h"

#include "core/FileUtil.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>

using testing::IsEmpty;

namespace {

/// Nothing is written while it lives.
class SlowDisk
{
public:
    SlowDisk()
    {
        AutoRecovery::DoLater([wakes = m_wake.get_future().share()] { wakes.wait(); });
    }
    ~SlowDisk() { m_wake.set_value(); }

private:
    std::promise<void> m_wake;
};

class RecoveryCopyTest : public testing::Test
{
protected:
    static AutoRecovery::Content Text(const char* text, const char* path = "/a.cos")
    {
        return {.bytes = text, .documentPath = path, .displayName = "a"};
    }

    /// The texts that the next start would offer for a document.
    static std::vector<wxString> Find(const char* path)
    {
        std::vector<wxString> texts;
        wxString error;
        for (const AutoRecovery::RecoveryInfo& copy : AutoRecovery::FindNamedRecoveries(path))
            EXPECT_TRUE(AutoRecovery::ReadText(copy, texts.emplace_back(), error)) << error;
        return texts;
    }

    const PrivateHome home;
    RecoveryCopy copy;
};

TEST_F(RecoveryCopyTest, WhatWasAskedForLastCountsHoweverSlowTheDiskIs)
{
    {
        const SlowDisk disk;
        copy.Write(Text("old"));
        copy.Write(Text("new"));
        EXPECT_TRUE(copy.IsBeingWritten());
    }
    EXPECT_THAT(Find("/a.cos"), testing::ElementsAre("new"));
    EXPECT_FALSE(copy.IsBeingWritten());
    {
        const SlowDisk disk;
        copy.Write(Text("newer"));
        copy.Remove(); // as when the document is saved just then
    }
    EXPECT_THAT(Find("/a.cos"), IsEmpty());
    {
        const SlowDisk disk;
        copy.Write(Text("older"));
        copy.Remove();
        copy.Write(Text("newest"));
    }
    EXPECT_THAT(Find("/a.cos"), testing::ElementsAre("newest"));
}

TEST_F(RecoveryCopyTest, ACopyThatIsntBeingWrittenGoesAtOnce)
{
    copy.Write(Text("text"));
    ASSERT_EQ(Find("/a.cos").size(), 1u);
    const std::filesystem::path folder = FileUtil::ToNativePath(AutoRecovery::GetAutoSaveDir());
    const SlowDisk disk; // Another document's copy takes long.
    copy.Remove();
    EXPECT_FALSE(std::filesystem::exists(folder / "Velk__a.cos.autosave"));
}

TEST_F(RecoveryCopyTest, FollowsItsDocumentToAnotherName)
{
    copy.Write(Text("text"));
    copy.Write(Text("text", "/b.cos"));
    EXPECT_THAT(Find("/a.cos"), IsEmpty());
    EXPECT_THAT(Find("/b.cos"), testing::ElementsAre("text"));
}

TEST_F(RecoveryCopyTest, TakesThePlaceOfTheCopyThatItWasRecoveredFrom)
{
    for (const bool isWritten : {true, false}) {
        wxString before;
        ASSERT_TRUE(AutoRecovery::Save(Text("before"), before));
        if (isWritten)
            copy.Write(Text("text"));
        copy.Replace(before);
        EXPECT_THAT(Find("/a.cos"), testing::ElementsAre(isWritten ? "text" : "before"));
        copy.Remove();
        EXPECT_THAT(Find("/a.cos"), IsEmpty());
    }
}

} // namespace
