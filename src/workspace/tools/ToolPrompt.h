#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QStringList>
#include <QUuid>

#include <optional>

/// What a tool call puts to the user, and the user's answer. It is shared by the call that waits and the card.
///
/// The card gets the texts of others in a form that hides nothing.
class ToolPrompt : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QUuid id READ id CONSTANT)
    Q_PROPERTY(Kind kind READ kind CONSTANT)
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString detail READ detail CONSTANT)
    /// The suggested answers of a question.
    Q_PROPERTY(QStringList options READ options CONSTANT)
    Q_PROPERTY(QStringList shownOptions READ shownOptions CONSTANT)
    /// The word that confirms a file review, and the paths under review.
    Q_PROPERTY(QString action READ action CONSTANT)
    Q_PROPERTY(QStringList files READ files CONSTANT)

public:
    enum Kind { Question, Consent, FileReview };
    Q_ENUM(Kind)

    struct Review
    {
        QString action;
        QStringList files = {};
    };

    struct Content
    {
        QString title;
        QString detail;
        /// Make it a question, even when there are none in the list.
        std::optional<QStringList> options = {};
        /// Makes it a file review, whatever the options are.
        std::optional<Review> review = {};
    };

    explicit ToolPrompt(const Content &content, QObject *parent = nullptr);

    QUuid id() const { return m_id; }
    Kind kind() const;
    QString title() const { return m_content.title; }
    QString detail() const;
    QStringList options() const { return m_content.options.value_or(QStringList()); }
    QStringList shownOptions() const;
    QString action() const { return m_content.review ? m_content.review->action : QString(); }
    QStringList files() const;

    /// `std::nullopt` until the user has answered.
    const std::optional<QString> &answer() const { return m_answer; }
    bool isDeclined() const { return m_answer && m_answer->isEmpty(); }

    /// Only the first answer counts.
    Q_INVOKABLE void reply(const QString &text);
    /// Answers with the action of a file review, else with "approved".
    Q_INVOKABLE void approve();
    Q_INVOKABLE void decline() { reply({}); }

    static QString approved() { return QStringLiteral("approved"); }

signals:
    void answered();

private:
    const QUuid m_id = QUuid::createUuid();
    const Content m_content;
    std::optional<QString> m_answer;
};
