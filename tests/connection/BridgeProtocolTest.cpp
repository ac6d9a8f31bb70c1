#include "connection/BridgeProtocol.h"

#include "support/Mutations.h"

#include <gtest/gtest.h>

using namespace CreatureConnection;

TEST(BridgeProtocol, BuildsRequests)
{
    EXPECT_EQ(detail::BuildC1C2Request("INFO", "", 0), "SFC-CAOS/1 INFO 0\n");
    EXPECT_EQ(detail::BuildC1C2Request("EXEC", "dde: putv 1", 2), "SFC-CAOS/1 EXEC 11 2\ndde: putv 1");
    EXPECT_EQ(detail::BuildC1C2Request("EXEC", "a\nb", -1), "SFC-CAOS/1 EXEC 3\na\nb");
}

TEST(BridgeProtocol, TakesRepliesApart)
{
    using namespace std::string_literals;
    const std::string notOurs = "The reply is not an SFC-CAOS/1 reply", cut = "The engine's reply was cut short";
    struct Case
    {
        std::string text;
        std::string error;
        std::string status, body;
    };
    const Case cases[] = {
        {"SFC-CAOS/1 OK 0\n", "", "OK", ""},
        {"SFC-CAOS/1 FAIL 5\na\nb c", "", "FAIL", "a\nb c"},
        {"SFC-CAOS/1 OK 4\nab\0\0"s, "", "OK", "ab"},
        {"SFC-CAOS/1  1\nx", "", "", "x"},
        {"", "The engine closed the connection without replying", "", ""},
        {"SFC-CAOS/1 OK 0", "The engine's reply has no header", "", ""},
        {"\n", notOurs, "", ""},
        {"SFC-CAOS/1 \n", notOurs, "", ""},
        {"SFC-CAOS/1 OK\n", notOurs, "", ""},
        {"SFC-CAOS/2 OK 0\n", notOurs, "", ""},
        {"sfc-caos/1 OK 0\n", notOurs, "", ""},
        {"SFC-CAOS/1OK 0 0\n", notOurs, "", ""},
        {"SFC-CAOS/1 OK 0 2\n", notOurs, "", ""},
        {"SFC-CAOS/1 OK 5\nabcd", cut, "", ""},
        {"SFC-CAOS/1 OK 5\nabcdef", cut, "", ""},
        {"SFC-CAOS/1 OK \n", cut, "", ""},
        {"SFC-CAOS/1 OK 0\r\n", cut, "", ""},
        {"SFC-CAOS/1 OK +1\nx", cut, "", ""},
        {"SFC-CAOS/1 OK 00000000001\nx", cut, "", ""},
        {"SFC-CAOS/1 OK 4294967297\nx", cut, "", ""},
    };
    for (const Case& c : cases) {
        C1C2Reply reply;
        std::string error;
        EXPECT_EQ(detail::ParseC1C2Reply(c.text, reply, error), c.error.empty()) << c.text;
        EXPECT_EQ(error, c.error) << c.text;
        EXPECT_EQ(reply.status, c.status) << c.text;
        EXPECT_EQ(reply.body.Text(), c.body) << c.text;
    }
}

TEST(BridgeProtocol, SurvivesDamagedReplies)
{
    ReadMutations({"SFC-CAOS/1 OK 12\ngame=2\npid=1", "SFC-CAOS/1 WRONGGAME 1\n1", "SFC-CAOS/1 FAIL 0\n"},
                  [](std::string_view text) {
                      C1C2Reply reply;
                      std::string error;
                      const bool read = detail::ParseC1C2Reply(text, reply, error);
                      EXPECT_EQ(read, error.empty());
                      EXPECT_EQ(reply.status.find(' '), std::string::npos);
                      EXPECT_LT(reply.status.size() + reply.body.Text().size(), text.size() + 1);
                  });
}
