#include "commandline/X11Connection.h"

X11Connection::~X11Connection()
{
    if (IsOpen()) // Any answer will do.
        TakeReply(xcb_get_input_focus_reply(Get(), xcb_get_input_focus(Get()), nullptr));
}

xcb_atom_t X11Connection::FindAtom(std::string_view name) const
{
    constexpr bool kOnlyIfExists = true;
    const auto length = static_cast<std::uint16_t>(name.size());
    const auto reply =
        TakeReply(xcb_intern_atom_reply(Get(), xcb_intern_atom(Get(), kOnlyIfExists, length, name.data()), nullptr));
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

std::vector<std::uint32_t> X11Connection::ReadNumbers(xcb_window_t window, std::string_view property) const
{
    constexpr std::uint32_t kMost = 1 << 16;
    const xcb_atom_t atom = FindAtom(property);
    if (atom == XCB_ATOM_NONE)
        return {};
    const auto reply = TakeReply(xcb_get_property_reply(
        Get(), xcb_get_property(Get(), false, window, atom, XCB_GET_PROPERTY_TYPE_ANY, 0, kMost), nullptr));
    if (!reply || reply->format != 32)
        return {};
    const auto* first = static_cast<const std::uint32_t*>(xcb_get_property_value(reply.get()));
    return {first, first + reply->value_len};
}
