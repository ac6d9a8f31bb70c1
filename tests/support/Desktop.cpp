/*
 * Lets tests act on the desktop as a user would, and look at what came of it. Keys, clicks and
 * window queries go through the program xdotool and concern whichever window is active at that
 * moment, so the right one must be in front before a call. The clipboard and the pixels of the
 * screen are read through GTK and GDK. The classes for layout, key repeat and front requests
 * change or watch the X server for as long as they live.
 */
#include "support/Desktop.h"

#include "core/ProcessRunner.h"
#include "core/TextUtil.h"
#include "support/Gui.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>

#include <memory>
#include <stdexcept>

namespace {

std::string Xdotool(std::vector<std::string> arguments)
{
    arguments.insert(arguments.begin(), "xdotool");
    const ProcessResult result = RunProcess(arguments);
    // A failed call gives the same empty text as one that prints nothing, so callers see no error.
    return result.Succeeded() ? std::string(Trim(result.output)) : std::string();
}

std::string ReadClipboard()
{
    // GTK hands over a copy that the caller must free, or null when the clipboard has no text.
    const std::unique_ptr<gchar, void (*)(gpointer)> text(
        gtk_clipboard_wait_for_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD)), g_free);
    return text ? text.get() : "";
}

} // namespace

Desktop::KeyboardLayout::KeyboardLayout(const std::string& layouts)
{
    // The layout belongs to the whole X server. When this throws, the destructor doesn't run.
    if (!RunProcess({"setxkbmap", layouts}).Succeeded())
        throw std::runtime_error("The keyboard can't have the layout " + layouts);
}

Desktop::KeyboardLayout::~KeyboardLayout()
{
    // Goes to the US layout, whatever was set before.
    RunProcess({"setxkbmap", "us"});
}

Desktop::RepeatingKeys::RepeatingKeys()
{
    XAutoRepeatOn(gdk_x11_get_default_xdisplay());
    XSync(gdk_x11_get_default_xdisplay(), false); // before anybody presses a key
}

Desktop::RepeatingKeys::~RepeatingKeys()
{
    // Repeating is off afterwards even if it was on before.
    XAutoRepeatOff(gdk_x11_get_default_xdisplay());
    XSync(gdk_x11_get_default_xdisplay(), false);
}

// A connection of its own has its own event queue, so nothing is taken away from GTK. Requests to
// activate a window are sent to the root window, where this mask lets them be seen.
Desktop::FrontRequests::FrontRequests() : m_display(XOpenDisplay(nullptr))
{
    XSelectInput(m_display, DefaultRootWindow(m_display), SubstructureNotifyMask);
    // Waits until the server knows the mask; a request made right after this would otherwise be
    // missed.
    XSync(m_display, false);
}

Desktop::FrontRequests::~FrontRequests()
{
    XCloseDisplay(m_display);
}

std::vector<long> Desktop::FrontRequests::GetTimes() const
{
    std::vector<long> times;
    // Fetches the events that the server has sent so far, since the check below doesn't wait for
    // any.
    XSync(m_display, false);
    // Takes the messages out of the queue, so a second call returns only newer requests.
    for (XEvent event; XCheckTypedEvent(m_display, ClientMessage, &event);) {
        if (event.xclient.message_type == XInternAtom(m_display, "_NET_ACTIVE_WINDOW", false))
            times.push_back(event.xclient.data.l[1]);
    }
    return times;
}

void Desktop::Press(const std::vector<std::string>& keys)
{
    std::vector<std::string> arguments = {"key", "--clearmodifiers"};
    arguments.insert(arguments.end(), keys.begin(), keys.end());
    Xdotool(arguments);
}

void Desktop::Type(const std::string& text)
{
    Xdotool({"type", "--clearmodifiers", text});
}

void Desktop::Click(int x, int y)
{
    // Negative positions count from the right or bottom edge: in a window 800 wide, -10 is 790.
    // The size is needed only for them.
    int width = 0, height = 0;
    const std::string geometry = Xdotool({"getactivewindow", "getwindowgeometry"});
    if (const std::size_t size = geometry.find("Geometry: "); size != std::string::npos)
        sscanf(geometry.c_str() + size, "Geometry: %dx%d", &width, &height);
    const std::string window = Xdotool({"getactivewindow"});
    Xdotool({"mousemove", "--window", window, std::to_string(x < 0 ? width + x : x),
             std::to_string(y < 0 ? height + y : y), "click", "1"});
}

void Desktop::CutOff()
{
    // Cuts the program's connection to the X server instead of asking the window to close, so the
    // program can't react as it would to a normal close.
    Xdotool({"getactivewindow", "windowkill"});
}

std::string Desktop::FrontTitle()
{
    return Xdotool({"getactivewindow", "getwindowname"});
}

bool Desktop::HasWindows()
{
    constexpr gulong kOneIsEnough = 4; // bytes
    guchar* windows = nullptr;
    gint size = 0;
    // The window manager keeps this list on the root window. Whether it has an entry is all that
    // matters, so asking for 4 bytes will do.
    gdk_property_get(gdk_get_default_root_window(), gdk_atom_intern("_NET_CLIENT_LIST", FALSE), GDK_NONE, 0,
                     kOneIsEnough, FALSE, nullptr, nullptr, &size, &windows);
    g_free(windows);
    return size > 0;
}

std::string Desktop::CopyAll()
{
    // What was copied before must not be taken for the answer.
    const std::string nothing = "(nothing)";
    GtkClipboard* clipboard = gtk_clipboard_get(GDK_SELECTION_CLIPBOARD);
    gtk_clipboard_set_text(clipboard, nothing.c_str(), -1);
    HandlePendingEvents();
    // The last key takes the selection away again, so that typing afterwards doesn't replace the
    // text.
    Press({"ctrl+a", "ctrl+c", "ctrl+End"});
    std::string text;
    // Another program fills the clipboard at some later moment, so it is read again until the
    // placeholder is gone. After two seconds without a copy the result is empty.
    const bool isCopied = WaitUntil([&] { return (text = ReadClipboard()) != nothing; }, std::chrono::seconds(2));
    return isCopied ? text : std::string();
}

int Desktop::CountPixels(const Colour& colour, const wxRect& part)
{
    // Taken from the root window, so it shows what is on the screen, including other windows that
    // cover the part.
    const std::unique_ptr<GdkPixbuf, void (*)(gpointer)> picture(
        gdk_pixbuf_get_from_window(gdk_get_default_root_window(), part.x, part.y, part.width, part.height),
        g_object_unref);
    int count = 0;
    for (int y = 0; y < part.height; ++y) {
        // Rows may be padded at their end, so each start is computed from the row stride and not
        // from the width.
        const guchar* pixel = gdk_pixbuf_read_pixels(picture.get()) + y * gdk_pixbuf_get_rowstride(picture.get());
        for (int x = 0; x < part.width; ++x) {
            count += Colour(pixel[0], pixel[1], pixel[2]) == colour;
            // A pixel has three or four bytes, depending on whether the picture has an alpha
            // channel.
            pixel += gdk_pixbuf_get_n_channels(picture.get());
        }
    }
    return count;
}
