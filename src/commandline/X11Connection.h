#pragma once

#include <cstdlib>
#include <memory>
#include <string_view>
#include <vector>
#include <xcb/xcb.h>

/// A connection of our own to the X server, for what GTK doesn't do. GTK's would end the program when a window closes
/// while it is looked at, or when the server goes.
class X11Connection
{
public:
    X11Connection() : m_connection(xcb_connect(nullptr, nullptr), &xcb_disconnect) {}
    /// Waits until the server has read everything: from a connection that is closed it reads no more.
    ~X11Connection();

    bool IsOpen() const { return xcb_connection_has_error(Get()) == 0; }
    xcb_connection_t* Get() const { return m_connection.get(); }

    xcb_window_t Root() const { return xcb_setup_roots_iterator(xcb_get_setup(Get())).data->root; }
    /// 0 when no program has used the name yet.
    xcb_atom_t FindAtom(std::string_view name) const;
    /// The numbers in a window's property; none when it hasn't got it.
    std::vector<std::uint32_t> ReadNumbers(xcb_window_t window, std::string_view property) const;

private:
    std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> m_connection;
};

/// Takes over what the server answered, which may be nothing.
template<typename Reply>
auto TakeReply(Reply* reply)
{
    return std::unique_ptr<Reply, decltype(&std::free)>(reply, &std::free);
}
