#include "editor/ScriptOrigin.h"

#include "editor/ScriptOwner.h"

#include <gtest/gtest.h>

namespace {

class SampleOwner : public ScriptOwner
{
    bool TakeScript(CaosEditorPanel&, const wxString&, wxString&) override { return true; }
    void NotifyDependentClosed(CaosEditorPanel&) override {}
    wxString GetOwnerPath() const override { return "/bell.cob"; }
};

TEST(ScriptOrigin, SaysWhereAScriptComesFrom)
{
    static SampleOwner owner;
    struct Case
    {
        void (*set)(ScriptOrigin&);
        ScriptSourceKind kind;
        const char* label;
        const char* reload;
    };
    const Case cases[] = {
        {[](ScriptOrigin&) {}, ScriptSourceKind::OtherSource, "", ""},
        {[](ScriptOrigin& o) { o.filePath = "/a.cos"; }, ScriptSourceKind::OtherSource, "/a.cos", "/a.cos"},
        {[](ScriptOrigin& o) { o.bootstrapPath = "/b.cos"; }, ScriptSourceKind::BootstrapFolder, "/b.cos", "/b.cos"},
        {[](ScriptOrigin& o) { o.containerPath = "/c.cob"; }, ScriptSourceKind::OtherSource, "/c.cob", "/c.cob"},
        {[](ScriptOrigin& o) { o.owner = &owner; }, ScriptSourceKind::OtherSource, "/bell.cob", ""},
    };
    for (const Case& c : cases) {
        ScriptOrigin origin;
        c.set(origin);
        EXPECT_EQ(origin.Kind(), c.kind) << c.label;
        EXPECT_EQ(origin.StatusLabel(), c.label);
        EXPECT_EQ(origin.ReloadDescription(), c.reload) << c.label;
        EXPECT_EQ(origin.CanReload(), *c.reload != '\0') << c.label;
        if (*c.label) {
            origin.SetKey(ScriptKey{2, 21, 1001, 1});
            EXPECT_EQ(origin.Kind(), c.kind) << "a place goes before the game";
        }
    }

    ScriptOrigin origin;
    origin.SetKey(ScriptKey{2, 21, 1001, 1});
    EXPECT_EQ(origin.Kind(), ScriptSourceKind::Game);
    EXPECT_EQ(origin.ReloadDescription(), "scriptorium");
    origin.scriptoriumFile = "/dump.txt";
    EXPECT_EQ(origin.Kind(), ScriptSourceKind::ScriptoriumFile);
    EXPECT_EQ(origin.StatusLabel(), "scriptorium");
}

TEST(ScriptOrigin, ForgetsTheFetchedScriptWithItsKey)
{
    ScriptOrigin origin;
    origin.bootstrapPath = "/boot/a.cos";
    origin.key = ScriptKey{2, 21, 1001, 1};
    origin.fetched = FetchedScript{"stop", GameVersion::Creatures3};
    origin.BecomeFile("/b.cos");
    EXPECT_EQ(origin.filePath, "/b.cos");
    EXPECT_EQ(origin.bootstrapPath, "");
    ASSERT_TRUE(origin.fetched) << "it is still the same script of the game";

    origin.SetKey(ScriptKey{2, 21, 1001, 1});
    EXPECT_TRUE(origin.fetched);
    origin.SetKey(ScriptKey{2, 21, 1001, 2});
    EXPECT_FALSE(origin.fetched);
}

} // namespace
