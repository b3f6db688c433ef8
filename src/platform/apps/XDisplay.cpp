#include "platform/apps/XDisplay.h"

#include "platform/apps/xcbReply.h"

#include <QDeadlineTimer>
#include <QPainter>
#include <QScopeGuard>

#include <xcb/composite.h>
#include <xcb/res.h>
#include <xcb/xinput.h>
#include <xcb/xtest.h>

#include <poll.h>
#include <thread>

using namespace std::chrono_literals;

static bool hasExtension(xcb_connection_t *connection, xcb_extension_t *extension)
{
    const xcb_query_extension_reply_t *answer = xcb_get_extension_data(connection, extension);
    return answer && answer->present;
}

XDisplay::XDisplay()
{
    if (!qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") || qEnvironmentVariableIsEmpty("DISPLAY"))
        return;
    int screenNumber = 0;
    m_connection = xcb_connect(nullptr, &screenNumber);
    if (xcb_connection_has_error(m_connection) || !hasExtension(m_connection, &xcb_res_id))
        return;
    xcb_screen_iterator_t screen = xcb_setup_roots_iterator(xcb_get_setup(m_connection));
    while (screenNumber-- > 0)
        xcb_screen_next(&screen);
    m_root = screen.data->root;
}

XDisplay::~XDisplay()
{
    // The server drops the requests that it has not read when the connection closes.
    if (isOpen())
        focus();
    xcb_disconnect(m_connection);
}

bool XDisplay::canSendInput() const
{
    return isOpen() && hasExtension(m_connection, &xcb_test_id);
}

bool XDisplay::canCapture() const
{
    return isOpen() && hasExtension(m_connection, &xcb_composite_id);
}

XDisplay::Id XDisplay::atom(const QByteArray &name)
{
    Id &known = m_atoms[name];
    if (!known) {
        const auto reply = XCB_ASK(xcb_intern_atom, m_connection, false, quint16(name.size()), name.constData());
        known = reply ? reply->atom : 0;
    }
    return known;
}

QByteArray XDisplay::bytesOf(Id window, const QByteArray &property)
{
    const auto reply = XCB_ASK(xcb_get_property, m_connection, false, window, atom(property), XCB_ATOM_ANY, 0, 4096);
    if (!reply)
        return {};
    return {static_cast<const char *>(xcb_get_property_value(reply.get())), xcb_get_property_value_length(reply.get())};
}

QList<quint32> XDisplay::numbersOf(Id window, const QByteArray &property)
{
    const QByteArray bytes = bytesOf(window, property);
    const auto *first = reinterpret_cast<const quint32 *>(bytes.constData());
    return {first, first + bytes.size() / qsizetype(sizeof(quint32))};
}

bool XDisplay::hasType(Id window, const QByteArrayList &types)
{
    // The first type that a window manager knows counts. A window without any is a normal one.
    QList<quint32> stated = numbersOf(window, "_NET_WM_WINDOW_TYPE");
    stated.removeAll(atom("_KDE_NET_WM_WINDOW_TYPE_OVERRIDE"));
    const Id type = stated.value(0, atom("_NET_WM_WINDOW_TYPE_NORMAL"));
    return std::ranges::any_of(
        types, [&](const QByteArray &name) { return atom("_NET_WM_WINDOW_TYPE_" + name) == type; });
}

// Empty unless it is on the screen.
QRect XDisplay::outerBoundsOf(Id window)
{
    const auto attributes = XCB_ASK(xcb_get_window_attributes, m_connection, window);
    if (!attributes || attributes->map_state != XCB_MAP_STATE_VIEWABLE)
        return {};
    const auto size = XCB_ASK(xcb_get_geometry, m_connection, window);
    const auto corner = XCB_ASK(xcb_translate_coordinates, m_connection, window, m_root, 0, 0);
    return size && corner ? QRect(corner->dst_x, corner->dst_y, size->width, size->height) : QRect();
}

QMargins XDisplay::shadowOf(Id window)
{
    const QList<quint32> sides = numbersOf(window, "_GTK_FRAME_EXTENTS");
    return {quint16(sides.value(0)), quint16(sides.value(2)), quint16(sides.value(1)), quint16(sides.value(3))};
}

int XDisplay::processOf(Id window)
{
    // The lowest numbers are no windows, and would ask for the processes of all clients.
    if (window <= XCB_INPUT_FOCUS_POINTER_ROOT)
        return 0;
    const xcb_res_client_id_spec_t question{window, XCB_RES_CLIENT_ID_MASK_LOCAL_CLIENT_PID};
    const auto reply = XCB_ASK(xcb_res_query_client_ids, m_connection, 1, &question);
    if (!reply || reply->num_ids == 0)
        return 0;
    return int(*xcb_res_client_id_value_value(xcb_res_query_client_ids_ids_iterator(reply.get()).data));
}

QList<XDisplay::Id> XDisplay::clients()
{
    return isOpen() ? numbersOf(m_root, "_NET_CLIENT_LIST_STACKING") : QList<Id>();
}

QSet<int> XDisplay::desktopProcesses()
{
    QSet<int> processes;
    for (const Id id : clients()) {
        if (hasType(id, {"DOCK", "DESKTOP"}))
            processes += processOf(id);
    }
    return processes;
}

QList<XDisplay::Window> XDisplay::windows()
{
    QList<Window> windows;
    for (const Id id : clients()) {
        const int pid = processOf(id);
        if (!pid || !hasType(id, {"NORMAL", "DIALOG"}))
            continue;
        const QStringList instanceAndClass = QString::fromUtf8(bytesOf(id, "WM_CLASS")).split(QChar::Null);
        QStringList classes{QString::fromUtf8(bytesOf(id, "_GTK_APPLICATION_ID")), instanceAndClass.value(1),
            instanceAndClass.value(0)};
        classes.removeAll(QString());
        const QRect outer = outerBoundsOf(id);
        windows.prepend({id, pid, QString::fromUtf8(bytesOf(id, "_NET_WM_NAME")), classes,
            outer.isEmpty() ? outer : outer - shadowOf(id)});
    }
    return windows;
}

std::optional<XDisplay::Window> XDisplay::frontWindowOf(int pid)
{
    for (const Window &window : windows()) {
        if (window.pid == pid && window.bounds.width() > 1 && window.bounds.height() > 1)
            return window;
    }
    return std::nullopt;
}

// The window must be redirected.
QImage XDisplay::contentOf(Id window, const QRect &part)
{
    const Id pixmap = xcb_generate_id(m_connection);
    xcb_composite_name_window_pixmap(m_connection, window, pixmap);
    const auto reply = XCB_ASK(xcb_get_image, m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, qint16(part.x()),
        qint16(part.y()), quint16(part.width()), quint16(part.height()), ~0u);
    xcb_free_pixmap(m_connection, pixmap);
    if (!reply || xcb_get_image_data_length(reply.get()) != 4ll * part.width() * part.height())
        return {};
    const QImage::Format format = reply->depth == 30   ? QImage::Format_RGB30
                                  : reply->depth == 32 ? QImage::Format_ARGB32_Premultiplied
                                                       : QImage::Format_RGB32;
    return QImage(xcb_get_image_data(reply.get()), part.width(), part.height(), format).copy();
}

QImage XDisplay::capture(const Window &window)
{
    QList<Id> shown{window.id};
    for (const Id other : topLevelWindows()) {
        if (processOf(other) == window.pid && outerBoundsOf(other).intersects(window.bounds) && isMenu(other))
            shown += other;
    }
    // Only a redirected window draws what is covered, and it needs a moment for that.
    XCB_ASK(xcb_composite_query_version, m_connection, 0, 4);
    for (const Id id : shown)
        xcb_composite_redirect_window(m_connection, id, XCB_COMPOSITE_REDIRECT_AUTOMATIC);
    const auto endRedirection = qScopeGuard([&] {
        for (const Id id : shown)
            xcb_composite_unredirect_window(m_connection, id, XCB_COMPOSITE_REDIRECT_AUTOMATIC);
    });
    xcb_flush(m_connection);
    std::this_thread::sleep_for(200ms);

    const QMargins shadow = shadowOf(window.id);
    const QImage content = contentOf(window.id, {QPoint(shadow.left(), shadow.top()), window.bounds.size()});
    if (content.isNull())
        return {};
    QImage picture(content.size(), QImage::Format_RGB888);
    picture.fill(Qt::black);
    QPainter painter(&picture);
    painter.drawImage(0, 0, content);
    for (const Id menu : shown.sliced(1)) {
        const QRect bounds = outerBoundsOf(menu);
        painter.drawImage(bounds.topLeft() - window.bounds.topLeft(), contentOf(menu, {QPoint(), bounds.size()}));
    }
    return picture;
}

void XDisplay::sendMessage(
    Id receiver, quint32 mask, Id window, const QByteArray &type, const std::array<quint32, 5> &values)
{
    xcb_client_message_event_t message{XCB_CLIENT_MESSAGE, 32, 0, window, atom(type), {}};
    std::ranges::copy(values, message.data.data32);
    xcb_send_event(m_connection, false, receiver, mask, reinterpret_cast<const char *>(&message));
    xcb_flush(m_connection);
}

bool XDisplay::activate(int pid)
{
    const QList<Window> all = windows();
    const auto window = std::ranges::find(all, pid, &Window::pid);
    if (window == all.end())
        return false;
    // A second activation would close the menu that the last click has opened.
    if (processOf(focus()) == pid && hasMenuOnTop(pid))
        return true;
    // Window managers follow a pager without asking whether the user wanted it.
    static constexpr quint32 fromPager = 2;
    sendMessage(m_root, XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY, window->id,
        "_NET_ACTIVE_WINDOW", {fromPager});
    return true;
}

XDisplay::Id XDisplay::focus()
{
    const auto reply = XCB_ASK(xcb_get_input_focus, m_connection);
    return reply ? reply->focus : 0;
}

bool XDisplay::isTopmostAt(const QPoint &point, int pid)
{
    // From the frame of the window manager inwards. A window with a class is that of a program, which may lie inside
    // that of another; those without are mere surfaces, such as the one that a browser's GPU process draws on.
    bool isTopmost = false;
    for (Id window = m_root; window;) {
        const auto inner =
            XCB_ASK(xcb_translate_coordinates, m_connection, m_root, window, qint16(point.x()), qint16(point.y()));
        window = inner ? inner->child : 0;
        isTopmost = processOf(window) == pid || (isTopmost && bytesOf(window, "WM_CLASS").isEmpty());
    }
    return isTopmost;
}

// The lowest first.
QList<XDisplay::Id> XDisplay::topLevelWindows()
{
    const auto tree = XCB_ASK(xcb_query_tree, m_connection, m_root);
    if (!tree)
        return {};
    const Id *first = xcb_query_tree_children(tree.get());
    return {first, first + tree->children_len};
}

bool XDisplay::isMenu(Id window)
{
    // Not by the types of menus: Qt gives none to a list of completions.
    const auto attributes = XCB_ASK(xcb_get_window_attributes, m_connection, window);
    return attributes && attributes->override_redirect && attributes->_class == XCB_WINDOW_CLASS_INPUT_OUTPUT &&
           !hasType(window, {"TOOLTIP", "NOTIFICATION"});
}

bool XDisplay::hasMenuOnTop(int pid)
{
    const QList<Id> bottomFirst = topLevelWindows();
    for (auto window = bottomFirst.crbegin(); window != bottomFirst.crend(); ++window) {
        if (outerBoundsOf(*window).isEmpty())
            continue;
        // Above the menu there may be a tooltip, or a window that the toolkit uses for its grab.
        if (processOf(*window) != pid)
            return false;
        if (isMenu(*window))
            return true;
    }
    return false;
}

// A grab for a window that is not on the screen always fails, and the reason tells whether somebody else has one.
XDisplay::Id XDisplay::hiddenWindow()
{
    if (!m_hiddenWindow) {
        m_hiddenWindow = xcb_generate_id(m_connection);
        xcb_create_window(
            m_connection, 0, m_hiddenWindow, m_root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, 0, 0, nullptr);
    }
    return m_hiddenWindow;
}

bool XDisplay::isKeyboardTaken(int pid)
{
    const auto grab = XCB_ASK(xcb_grab_keyboard, m_connection, false, hiddenWindow(), XCB_CURRENT_TIME,
        XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    return (!grab || grab->status != XCB_GRAB_STATUS_NOT_VIEWABLE) && !hasMenuOnTop(pid);
}

bool XDisplay::isPointerTaken(int pid)
{
    const auto grab = XCB_ASK(xcb_grab_pointer, m_connection, false, hiddenWindow(), 0, XCB_GRAB_MODE_ASYNC,
        XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
    return (!grab || grab->status != XCB_GRAB_STATUS_NOT_VIEWABLE) && !hasMenuOnTop(pid);
}

bool XDisplay::isGlobalShortcut(quint8 keyCode, quint16 modifiers)
{
    // Only one program can grab a combination. But the server does not compare core grabs with those of XInput 2.
    const Owned<xcb_generic_error_t, std::free> refusal(
        xcb_request_check(m_connection, xcb_grab_key_checked(m_connection, false, m_root, modifiers, keyCode,
                                            XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC)));
    xcb_ungrab_key(m_connection, keyCode, m_root, modifiers);
    if (refusal || !hasExtension(m_connection, &xcb_input_id))
        return bool(refusal);

    const quint32 events = XCB_INPUT_XI_EVENT_MASK_KEY_PRESS, combination = modifiers;
    const auto grab = XCB_ASK(xcb_input_xi_passive_grab_device, m_connection, XCB_CURRENT_TIME, m_root, XCB_NONE,
        keyCode, XCB_INPUT_DEVICE_ALL_MASTER, 1, 1, XCB_INPUT_GRAB_TYPE_KEYCODE, XCB_GRAB_MODE_ASYNC,
        XCB_GRAB_MODE_ASYNC, false, &events, &combination);
    xcb_input_xi_passive_ungrab_device(
        m_connection, m_root, keyCode, XCB_INPUT_DEVICE_ALL_MASTER, 1, XCB_INPUT_GRAB_TYPE_KEYCODE, &combination);
    // The reply lists the combinations that were refused.
    return grab && grab->num_modifiers > 0;
}

XDisplay::Answer XDisplay::waitFor(int pid)
{
    const Id window = numbersOf(m_root, "_NET_ACTIVE_WINDOW").value(0);
    const Id ping = atom("_NET_WM_PING");
    if (processOf(window) != pid || !numbersOf(window, "WM_PROTOCOLS").contains(ping))
        return Answer::cannotTell;

    // The answer goes to the root window: GTK's for those who watch its children, Qt's for those who watch it itself.
    const quint32 mask = XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(m_connection, m_root, XCB_CW_EVENT_MASK, &mask);
    const std::array<quint32, 5> question{ping, XCB_CURRENT_TIME, window, ++m_pingCount};
    sendMessage(window, 0, window, "WM_PROTOCOLS", question);

    for (const QDeadlineTimer end(2s); !end.hasExpired();) {
        // What was typed can have closed the window.
        const bool hasGone = outerBoundsOf(window).isEmpty();
        while (const Owned<xcb_generic_event_t, std::free> event{xcb_poll_for_event(m_connection)}) {
            const auto *message = reinterpret_cast<const xcb_client_message_event_t *>(event.get());
            if ((event->response_type & 0x7f) == XCB_CLIENT_MESSAGE &&
                std::ranges::equal(message->data.data32, question))
                return Answer::caughtUp;
        }
        if (hasGone)
            return Answer::cannotTell;
        pollfd news{xcb_get_file_descriptor(m_connection), POLLIN, 0};
        poll(&news, 1, 50);
    }
    return Answer::silent;
}
