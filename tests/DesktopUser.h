#pragma once

#include "base/Problem.h"
#include "platform/apps/AccessibilityBus.h"

#include <QImage>
#include <QProcess>
#include <QTest>

#include <functional>
#include <span>

/// Uses the programs on the TestDesktop as a person does: finds things by the names that a screen reader says, and
/// sends real clicks and keys. Throws a Problem when something does not come in time.
class DesktopUser
{
public:
    /// Waits until something of that name can be seen. A name can end in `*` for any text.
    void see(const QString &name)
    {
        waitFor(name, [&] { return find(name).has_value(); });
    }
    /// Waits for something without a name, such as a part of a web page.
    void seeColor(QColor color)
    {
        waitFor(color.name(), [&] { return countOf(color) > 1'000; });
    }

    /// Clicks the middle of what has that name, once it has stopped moving. The last one counts, which lies on top.
    void click(const QString &name)
    {
        std::optional<QRect> place;
        waitFor(name, [&] {
            const std::optional<QRect> former = std::exchange(place, find(name));
            return place && place == former;
        });
        clickAt(*place);
    }
    /// Clicks until it has gone. A card takes no click in its first moment, so that nobody answers it unread.
    void answer(const QString &name)
    {
        click(name);
        waitFor("The end of " + name, [&] {
            const auto hasGone = [&] { return !find(name); };
            if (QTest::qWaitFor(hasGone, 1'000))
                return true;
            if (const std::optional<QRect> place = find(name))
                clickAt(*place);
            return false;
        });
    }

    void type(const QString &text) { send({"type", "--delay", "12", text}); }
    /// Such as "ctrl+Return".
    void press(const QString &keys) { send({"key", keys}); }

    /// What is on the screen.
    static QImage picture()
    {
        QProcess program;
        program.start("import", {"-silent", "-window", "root", "bmp:-"});
        program.waitForFinished();
        return QImage::fromData(program.readAllStandardOutput(), "bmp");
    }

private:
    struct Thing
    {
        QString name;
        AccessibleNode node;
    };

    static void send(const QStringList &input)
    {
        if (QProcess::execute("xdotool", input) != 0)
            throw Problem("xdotool fails: " + input.join(' '));
    }
    static void clickAt(const QRect &place)
    {
        const QPoint point = place.center();
        send({"mousemove", QString::number(point.x()), QString::number(point.y()), "click", "1"});
    }

    static qsizetype countOf(QColor color)
    {
        const QImage screen = picture().convertToFormat(QImage::Format_RGB32);
        const std::span pixels(reinterpret_cast<const QRgb *>(screen.constBits()), screen.width() * screen.height());
        return std::ranges::count(pixels, color.rgb());
    }

    void waitFor(const QString &wanted, const std::function<bool()> &isThere)
    {
        // Room for a machine that is busy with other tests.
        static constexpr int patience = 90'000;
        if (QTest::qWaitFor(isThere, patience))
            return;
        QStringList names;
        for (const Thing &thing : things())
            names += thing.name;
        names.removeAll(QString());
        throw Problem("“" + wanted + "” has not come. There is: " + names.join(" | "));
    }

    std::optional<QRect> find(const QString &name)
    {
        std::optional<QRect> place;
        const bool isBeginning = name.endsWith(u'*');
        for (const Thing &thing : things())
            if (isBeginning ? thing.name.startsWith(name.chopped(1)) : thing.name == name)
                place = m_bus.bounds(thing.node);
        return place;
    }

    /// All that can be seen, parents first.
    QList<Thing> things()
    {
        QList<Thing> found;
        for (const AccessibilityBus::Application &application : m_bus.applications())
            addThings(found, application.node);
        return found;
    }
    void addThings(QList<Thing> &found, const AccessibleNode &parent)
    {
        for (const AccessibleNode &node : m_bus.children(parent, 1'000)) {
            if (!m_bus.states(node).has(AccessibleStates::showing))
                continue;
            found += {m_bus.details(node).value_or(AccessibleDetails()).name, node};
            addThings(found, node);
        }
    }

    AccessibilityBus m_bus;
};
