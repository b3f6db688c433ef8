// Another program for the tests of computer use. It reads one command a line and answers each with one line.
// With the argument "cover" its window stays on top, with "panel" it also has a panel.

#include <QtWidgets>

#include <QAccessibleWidget>

#include <xcb/xcb.h>

/// Handles the keys and clicks that are on their way. QGuiApplication::sync() misses those that Qt's own thread has not
/// yet taken from the X server, so this sends a message after them, and waits for that.
class LastMessage : QAbstractNativeEventFilter
{
public:
    static void await(const QWidget &window)
    {
        LastMessage message;
        const auto *application = qApp->nativeInterface<QNativeInterface::QX11Application>();
        // An empty event mask makes the X server send the event to the client that created the
        // window, which is this program itself.
        xcb_client_message_event_t event{XCB_CLIENT_MESSAGE, 32, 0, xcb_window_t(window.winId()), type, {}};
        xcb_send_event(application->connection(), false, event.window, 0, reinterpret_cast<char *>(&event));
        // xcb keeps requests in a buffer of its own. Without the flush the loop below could wait
        // for a message that was never sent.
        xcb_flush(application->connection());
        while (!message.m_hasCome)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QGuiApplication::sync();
    }

private:
    static constexpr xcb_atom_t type = XCB_ATOM_INTEGER;

    LastMessage() { qApp->installNativeEventFilter(this); }

    bool nativeEventFilter(const QByteArray &, void *data, qintptr *) override
    {
        const auto *event = static_cast<xcb_client_message_event_t *>(data);
        // The top bit marks events made by xcb_send_event and is masked off, or the comparison
        // would fail. The field "type" is read only once the event is known to be a client
        // message.
        const bool isThis = (event->response_type & 0x7f) == XCB_CLIENT_MESSAGE && event->type == type;
        m_hasCome |= isThis;
        return isThis;
    }

    bool m_hasCome = false;
};

// The window that is operated from outside. The members put into its layout become its children,
// but as members they are destroyed before the QWidget base, so that does not delete them a second
// time.
class Peer : public QWidget
{
public:
    Peer()
    {
        setWindowTitle("Notes");
        auto *form = new QFormLayout(this);
        auto *login = new QGroupBox("Sign in");
        (new QVBoxLayout(login))->addWidget(new QPushButton("Inside"));
        auto *disabled = new QPushButton("Later");
        disabled->setEnabled(false);
        m_password.setEchoMode(QLineEdit::Password);
        m_canvas.setFixedSize(300, 80);
        m_canvas.setStyleSheet("background: red");
        m_canvas.installEventFilter(this);
        form->addRow(&m_canvas);
        form->addRow(&m_editor);
        form->addRow("&Name", &m_name);
        form->addRow("&Word", &m_password);
        m_menu.addAction("An entry");
        m_menu.setStyleSheet("background: blue");
        m_terminal.setFixedSize(300, 20);
        m_terminal.setFocusPolicy(Qt::StrongFocus);
        // describeTerminal() finds the widget by this name, so the two have to agree.
        m_terminal.setObjectName("terminal");
        for (QWidget *row : std::initializer_list<QWidget *>{
                 &m_terminal, &m_save, disabled, login, new QLabel("Pinned"), new QLabel("PIN")})
            form->addRow(row);
        connect(&m_save, &QPushButton::clicked, this, [this] { m_events += "saved"; });
        m_editor.setFocus();
    }

    // Questions return their answer at once. The other commands act and then fall through to the
    // empty answer, as an unknown command does, so the caller gets a line in either case.
    QString answer(const QString &command)
    {
        if (command == "events")
            return std::exchange(m_events, {}).join(' ');
        // The answer has to stay on one line, so "a" and "b" on two lines become "a|b".
        if (command == "text")
            return m_editor.toPlainText().replace('\n', '|');
        if (command == "fields")
            return m_name.text() + '|' + m_password.text();
        if (command == "rename")
            m_save.setText("Delete\nall");
        else if (command == "focus name")
            m_name.setFocus();
        else if (command == "focus terminal")
            m_terminal.setFocus();
        else if (command == "open menu")
            m_menu.popup(m_canvas.mapToGlobal(QPoint(100, 0)));
        else if (command == "minimise")
            showMinimized();
        else if (command == "close")
            hide();
        else if (command == "second")
            (new QLabel("Second window"))->show();
        else if (command == "grab")
            grabKeyboard();
        else if (command == "complete")
            m_name.setCompleter(new QCompleter({"ada", "adam", "adele"}, this));
        else if (command == "two steps")
            askForPasswordAfterName();
        else if (command == "crowd")
            hidePasswordBehindLabels();
        return {};
    }

protected:
    // Returning true keeps an event from the canvas, and positions are relative to it. Qt gives
    // the second press of a double click a type of its own, so a double click at 10,20 is noted as
    // down, up, double, up, each with "@10,20".
    bool eventFilter(QObject *, QEvent *event) override
    {
        const auto note = [&](const QString &name) {
            const QPoint point = static_cast<QSinglePointEvent *>(event)->position().toPoint();
            m_events += QString("%1@%2,%3").arg(name).arg(point.x()).arg(point.y());
            return true;
        };
        switch (event->type()) {
        case QEvent::MouseButtonPress:
            return note(static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton ? "down" : "right");
        case QEvent::MouseButtonDblClick:
            return note("double");
        case QEvent::MouseButtonRelease:
            return note("up");
        case QEvent::Wheel: {
            const QPoint angle = static_cast<QWheelEvent *>(event)->angleDelta();
            // The vertical part decides first: an angle of (0, 120) is "north", (0, -120) "south",
            // and (-120, 0) "east".
            m_events += angle.y() > 0 ? "north" : angle.y() < 0 ? "south" : angle.x() > 0 ? "west" : "east";
            return true;
        }
        default:
            return false;
        }
    }

private:
    void askForPasswordAfterName()
    {
        m_password.hide();
        connect(&m_name, &QLineEdit::returnPressed, this, [this] {
            m_password.show();
            m_password.setFocus();
        });
    }

    // Whoever looks for it level by level comes to it last.
    void hidePasswordBehindLabels()
    {
        // The field ends up inside four nested pages, five levels below the window, while the
        // 1,500 labels sit on the second level, in ten boxes of 150.
        QWidget *page = this;
        for (int level = 0; level < 4; ++level) {
            page = new QWidget(page);
            page->resize(400, 400);
        }
        for (int index = 0; index < 1'500; ++index) {
            static QWidget *box;
            if (index % 150 == 0)
                box = new QWidget(this);
            new QLabel("a", box);
        }
        m_password.setParent(page);
        // Widgets added to a window that is already visible stay hidden until they are shown.
        // Showing the pages and boxes also shows what is inside them.
        for (QObject *child : children()) {
            if (child->isWidgetType())
                static_cast<QWidget *>(child)->show();
        }
        m_password.show();
        m_password.setFocus();
    }

    QLabel m_canvas;
    QPlainTextEdit m_editor;
    QLineEdit m_name;
    QLineEdit m_password;
    QPushButton m_save{"Save"};
    QWidget m_terminal;
    QMenu m_menu;
    QStringList m_events;
};

static QAccessibleInterface *describeTerminal(const QString &, QObject *object)
{
    return object->objectName() == "terminal"
               ? new QAccessibleWidget(static_cast<QWidget *>(object), QAccessible::Terminal)
               : nullptr;
}

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    // The window can be hidden by a command while the program goes on answering. It ends when its
    // input does.
    application.setQuitOnLastWindowClosed(false);
    QAccessible::installFactory(describeTerminal);
    Peer peer;
    if (application.arguments().contains("cover"))
        peer.setWindowFlag(Qt::WindowStaysOnTopHint);
    peer.move(100, 100);
    peer.show();
    QWidget panel;
    panel.setVisible(application.arguments().contains("panel"));
    panel.setAttribute(Qt::WA_X11NetWmWindowTypeDock);

    QSocketNotifier input(0, QSocketNotifier::Read);
    // The notifier reports what waits in the descriptor, whereas fgets() may take further lines
    // into stdio's buffer. So the caller has to wait for an answer before it sends the next
    // command, which must fit into 99 characters with its line break.
    QObject::connect(&input, &QSocketNotifier::activated, [&] {
        char line[100];
        if (!fgets(line, sizeof line, stdin))
            return application.exit();
        LastMessage::await(peer);
        puts(qPrintable(peer.answer(QString(line).trimmed())));
        // Output to a pipe is held back until the buffer is full, so without this the caller would
        // wait for its answer.
        fflush(stdout);
    });
    return application.exec();
}
