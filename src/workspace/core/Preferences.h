#pragma once

#include <QObject>
#include <qqmlintegration.h>

class Settings;

/// The user's choices that are kept outside the library, so that they hold while it is locked, too.
class Preferences : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(double sidebarWidth READ sidebarWidth WRITE setSidebarWidth NOTIFY sidebarWidthChanged)
    Q_PROPERTY(bool currentProjectOnly READ currentProjectOnly WRITE setCurrentProjectOnly NOTIFY listOptionsChanged)
    Q_PROPERTY(bool alphabeticalChats READ alphabeticalChats WRITE setAlphabeticalChats NOTIFY listOptionsChanged)
    Q_PROPERTY(bool confirmedAdult READ confirmedAdult WRITE setConfirmedAdult NOTIFY confirmedAdultChanged)

public:
    explicit Preferences(Settings &settings);

    /// The width that the user last chose. A narrow window shows less.
    double sidebarWidth() const;
    void setSidebarWidth(double width);

    /// The sidebar lists no other project.
    bool currentProjectOnly() const;
    void setCurrentProjectOnly(bool isOn);

    /// The sidebar sorts chats by title.
    bool alphabeticalChats() const;
    void setAlphabeticalChats(bool isOn);

    /// The user has confirmed being 18 or older.
    bool confirmedAdult() const;
    void setConfirmedAdult(bool isConfirmed);

signals:
    void sidebarWidthChanged();
    void listOptionsChanged();
    void confirmedAdultChanged();

private:
    Settings &m_settings;
};
