#pragma once

#include "connection/Connection.h"

#include <stop_token>
#include <string>
#include <string_view>

namespace CreatureConnection {

/// One reply of the bridge to Creatures 1 and 2: whether it carried the request out, and what it says.
struct C1C2Reply
{
    std::string status; ///< "OK", "FAIL", "WRONGGAME" or another refusal
    GameReply body;
};

/// The requests and replies of "SFC-CAOS/1", the protocol of the bridge.
namespace detail {

/// The bytes of a request. A `game` of 0 isn't sent.
std::string BuildC1C2Request(std::string_view verb, std::string_view body, int game);

/// Takes a whole reply apart. On false `error` says what is wrong with it.
bool ParseC1C2Reply(std::string_view text, C1C2Reply& reply, std::string& error);

/// Sends one request and reads the whole reply. `reached` tells whether anyone listens on the port; with a `listener`,
/// whether that socket does.
bool SendC1C2Request(int port, std::string_view request, int connectTimeoutMs, int replyTimeoutMs, std::string& reply,
                     std::string& error, bool& reached, std::stop_token stop = {}, std::uint64_t listener = 0);

} // namespace detail
} // namespace CreatureConnection
