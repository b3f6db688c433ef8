#pragma once

#include "engine/tabs/ShownFiles.h"
#include "workspace/files/FileRows.h"
#include "workspace/files/ProjectItem.h"
#include "workspace/files/TextFinder.h"

#include <QProperty>

class SitePreview;

/// A file of the project that a tab shows as text: as it was written or, if it is minified, formatted for reading.
///
/// The place in the text belongs to the view, which hands it over with savePosition() and hears where to go.
class ShownDocument : public ProjectItem
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(CodeSource *rows READ rows CONSTANT)
    Q_PROPERTY(TextFinder *finder READ finder CONSTANT)
    Q_PROPERTY(int lineCount READ lineCount NOTIFY loaded)
    Q_PROPERTY(QString failure READ failure NOTIFY loaded)
    Q_PROPERTY(bool isShown READ isShown NOTIFY loaded)
    Q_PROPERTY(bool hasTwoForms READ hasTwoForms NOTIFY loaded)
    Q_PROPERTY(bool isFormatted READ isFormatted NOTIFY loaded)
    Q_PROPERTY(bool wrapped READ wrapped WRITE setWrapped NOTIFY wrappedChanged)
    Q_PROPERTY(bool canPreview READ canPreview NOTIFY previewChanged)
    Q_PROPERTY(QString bundleEntry READ bundleEntry NOTIFY previewChanged)

public:
    ShownDocument(Core &core, RightPane &pane, SitePreview &site, WebTab &tab, QObject *parent);

    FileRows *rows() { return &m_rows; }
    TextFinder *finder() { return &m_finder; }
    int lineCount() const { return m_rows.rowCount(); }

    /// Why the file could not be read last time. Empty when it could.
    QString failure() const { return m_failure; }
    bool isShown() const { return m_form && m_failure.isEmpty(); }

    bool hasTwoForms() const { return m_form && m_form->pretty; }
    bool isFormatted() const { return hasTwoForms() && !m_form->original; }
    Q_INVOKABLE void switchForm();

    bool wrapped() const { return m_wrapped; }
    void setWrapped(bool isWrapped) { m_wrapped = isWrapped; }

    /// It is a page, or a part of one that can be previewed.
    bool canPreview() const;
    /// The source that a built file of a React preview comes from. Empty for any other file.
    QString bundleEntry() const { return m_bundleEntry; }

    /// Attaches the file's path to the draft, with the text between two positions.
    Q_INVOKABLE void ask(int selectionStart, int selectionEnd);
    /// For when the tab shows this form of the file again.
    Q_INVOKABLE void savePosition(QPointF origin, int selectionStart, int selectionEnd);

signals:
    void loaded();
    void wrappedChanged();
    void previewChanged();
    /// The last moment to save the position in the text that is shown.
    void aboutToReplaceText();
    // After the text has been replaced, at most one of these two comes.
    void positionRestored(QPointF origin, int selectionStart, int selectionEnd);
    void lineReached(int selectionStart, int selectionEnd);

private:
    struct Form
    {
        QString source;
        std::optional<QString> pretty;
        /// The user has chosen `source`, should there be a choice.
        bool original = false;
    };

    void reload() override;
    Task<> load();
    Task<> read();
    Task<> lookForPreview();
    void show(const Form &form, RenderedText rendered);
    bool goToPendingLine();
    void restore(const FilePosition &position);
    ShownFiles &shownFiles() const;
    bool wantsOriginal() const { return shownFiles().originalFiles.contains(path()); }
    bool hasPendingLine() const;
    QString extension() const;

    Core &m_core;
    SitePreview &m_site;
    std::optional<Form> m_form;
    QString m_failure;
    FileRows m_rows;
    TextFinder m_finder;
    Q_OBJECT_BINDABLE_PROPERTY(ShownDocument, bool, m_wrapped, &ShownDocument::wrappedChanged)
    bool m_canPreviewAsset = false;
    QString m_bundleEntry;
    Scope m_work;
};
