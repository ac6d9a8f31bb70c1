#include "live/RepeatedQuestion.h"

#include "support/Gui.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

TEST(RepeatedQuestionTest, AsksAgainOnlyWhenTheAnswerIsIn)
{
    int asked = 0;
    std::function<void()> answered;
    RepeatedQuestion question(1ms, [&](std::function<void()> then) {
        ++asked;
        answered = std::move(then);
    });
    question.Start();
    ASSERT_TRUE(WaitUntil([&] { return asked == 1; }));

    question.Stop(); // Hidden and shown again while the answer is on its way.
    question.Start();
    wxMilliSleep(20);
    HandlePendingEvents();
    EXPECT_EQ(asked, 1);

    answered();
    ASSERT_TRUE(WaitUntil([&] { return asked == 2; }));
    question.Stop();
    answered();
    wxMilliSleep(20);
    HandlePendingEvents();
    EXPECT_EQ(asked, 2);
}

TEST(RepeatedQuestionTest, GoesOnWhenThereIsNobodyToAsk)
{
    int asked = 0;
    RepeatedQuestion question(1ms, [&](const std::function<void()>& answered) {
        ++asked;
        answered();
    });
    question.Start();
    EXPECT_TRUE(WaitUntil([&] { return asked >= 3; }));
}

} // namespace
