#pragma once

#include <xcb/xcb.h>

/// Another program, to whose window the user has gone.
class OtherProgram
{
public:
    OtherProgram()
    {
        const xcb_window_t window = xcb_generate_id(m_desktop);
        xcb_create_window(m_desktop, XCB_COPY_FROM_PARENT, window,
                          xcb_setup_roots_iterator(xcb_get_setup(m_desktop)).data->root, 0, 0, 200, 200, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        xcb_map_window(m_desktop, window);
        xcb_flush(m_desktop);
    }
    OtherProgram(const OtherProgram&) = delete;
    OtherProgram& operator=(const OtherProgram&) = delete;
    ~OtherProgram() { xcb_disconnect(m_desktop); }

private:
    xcb_connection_t* m_desktop = xcb_connect(nullptr, nullptr);
};
