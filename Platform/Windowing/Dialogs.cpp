#include "Platform/Windowing/Dialogs.h"

#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

constexpr std::pair<uint32_t, QMessageBox::StandardButton> buttonCodes[] = {
    {Ok, QMessageBox::Ok},
    {Cancel, QMessageBox::Cancel},
    {Yes, QMessageBox::Yes},
    {No, QMessageBox::No},
};

QWidget* GetWidget(WindowId owner) {
    Entry* entry = Find(GetRoot(owner));
    return entry ? entry->outer : nullptr;
}

// A coloured disc, or a triangle for warnings, with a white sign.
QPixmap DrawIcon(MessageBoxIcon icon, int size) {
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    bool warning = icon == MessageBoxIcon::Warning;
    bool error = icon == MessageBoxIcon::Error;
    painter.setBrush(QColor::fromRgb(warning ? 0xE0930F : error ? 0xC8372D : 0x2A6FC9));
    if (warning) {
        QPainterPath corners;
        corners.addPolygon(QPolygonF(
            {{size * 0.5, size * 0.1}, {size * 0.95, size * 0.9}, {size * 0.05, size * 0.9}}));
        painter.drawPath(corners);
    } else {
        painter.drawEllipse(picture.rect().adjusted(1, 1, -1, -1));
    }
    painter.setPen(Qt::white);
    painter.setFont(ToQt(Font{size * 5 / 8, true}));
    painter.drawText(picture.rect().adjusted(0, warning ? size / 8 : 0, 0, 0), Qt::AlignCenter,
                     icon == MessageBoxIcon::Question      ? "?"
                     : icon == MessageBoxIcon::Information ? "i"
                                                           : "!");
    return picture;
}

class MessageBox : public QMessageBox {
public:
    using QMessageBox::QMessageBox;

protected:
    // A question without Cancel must be answered; Qt would take Esc for No.
    void keyPressEvent(QKeyEvent* event) override {
        if (event->key() != Qt::Key_Escape || CanBeLeft())
            QMessageBox::keyPressEvent(event);
    }
    void closeEvent(QCloseEvent* event) override {
        if (CanBeLeft())
            QMessageBox::closeEvent(event);
        else
            event->ignore();
    }

private:
    bool CanBeLeft() const { return !(standardButtons() & No) || standardButtons() & Cancel; }
};

// While a path is typed, Qt selects the folders on its way in the list, and may replace it in the
// field by the name of a selected row. At Enter a fast typist would be led into such a folder, so
// what was typed is accepted here, whatever is selected by then. All this needs parts of Qt's
// dialog that are known by their names only, and a Qt that renames them gets its own behaviour.
class FileDialog : public QFileDialog {
public:
    FileDialog(QWidget* owner, const QString& title) : QFileDialog(owner, title) {
        setOption(DontUseNativeDialog);
        kinds = findChild<QComboBox*>("fileTypeCombo");
        // Without their list, only whole filters tell which one is selected.
        setOption(HideNameFilterDetails, kinds);
        auto* nameField = findChild<QLineEdit*>("fileNameEdit");
        auto* details = findChild<QAbstractItemView*>("treeView");
        list = findChild<QAbstractItemView*>("listView");
        if (!nameField || !nameField->completer() || !details || !list)
            return;
        field = nameField;
        connect(field, &QLineEdit::textEdited, this, [this](const QString& text) { typed = text; });
        // Who moves to a row afterwards or clicks on it means that row.
        for (QAbstractItemView* view : {field->completer()->popup(), list, details}) {
            view->installEventFilter(this);
            connect(view, &QAbstractItemView::clicked, this, [this] { typed.clear(); });
        }
    }

    void accept() override {
        if (QString text = std::exchange(typed, {}); !text.isEmpty()) {
            field->setText(text);
            list->clearSelection();
        }
        if (field)
            CompleteName();
        QFileDialog::accept();
    }

    int GetFormat() const {
        return kinds ? kinds->currentIndex() : int(nameFilters().indexOf(selectedNameFilter()));
    }

    QLineEdit* field = nullptr;  // null when a part is missing
    QString typed;               // empty once something else was chosen
    // Of all formats, such as ".jpeg".
    QStringList endings;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() == QEvent::KeyPress) {
            switch (static_cast<QKeyEvent*>(event)->key()) {
                case Qt::Key_Up:
                case Qt::Key_Down:
                case Qt::Key_PageUp:
                case Qt::Key_PageDown:
                    typed.clear();
                    break;
                case Qt::Key_Return:
                case Qt::Key_Enter:
                    if (watched != field->completer()->popup() || typed.isEmpty())
                        break;
                    field->completer()->popup()->hide();
                    accept();
                    return true;
            }
        }
        return QFileDialog::eventFilter(watched, event);
    }

private:
    // To Qt every name with a dot has an ending, also "Show v1.2".
    void CompleteName() {
        QString name = field->text();
        auto isAtEnd = [&](const QString& ending) {
            return name.endsWith(ending, Qt::CaseInsensitive);
        };
        QFileInfo file(selectedFiles().value(0));
        if (!defaultSuffix().isEmpty() && !file.fileName().isEmpty() && !file.isDir() &&
            std::ranges::none_of(endings, isAtEnd))
            field->setText(name + "." + defaultSuffix());
    }

    QComboBox* kinds;
    QAbstractItemView* list;
};

// Qt makes its file dialog for one density and cuts off what does not fit the columns.
void Furnish(QFileDialog& dialog) {
    int dpi = int(GetDpi({}));
    dialog.resize(760 * dpi / 96, 500 * dpi / 96);
    QList<QUrl> places{QUrl::fromLocalFile(QDir::homePath())};
    for (auto place : {QStandardPaths::DesktopLocation, QStandardPaths::DocumentsLocation}) {
        if (QString path = QStandardPaths::writableLocation(place);
            path != QDir::homePath() && QFileInfo::exists(path))
            places += QUrl::fromLocalFile(path);
    }
    dialog.setSidebarUrls(places += QUrl("file:"));
    for (auto* view : dialog.findChildren<QAbstractItemView*>())
        view->setIconSize(QSize(16, 16) * dpi / 96);
    if (auto* splitter = dialog.findChild<QSplitter*>())
        splitter->setSizes({140 * dpi / 96, 600 * dpi / 96});
    if (auto* details = dialog.findChild<QTreeView*>()) {
        QHeaderView* header = details->header();
        header->setStretchLastSection(false);
        for (int column = 0; column < header->count(); ++column) {
            header->setSectionResizeMode(
                column, column == 0 ? QHeaderView::Stretch : QHeaderView::ResizeToContents);
        }
    }
}

}  // namespace

uint32_t ShowMessageBox(WindowId owner, const MessageBoxOptions& options) {
    if (!Initialize())
        return 0;
    auto box = std::make_unique<MessageBox>(GetWidget(owner));
    box->setTextFormat(Qt::PlainText);
    box->setText(ToQt(options.text));
    box->setWindowTitle(ToQt(options.caption));
    box->setWindowFlag(Qt::WindowStaysOnTopHint, options.topMost);
    if (options.icon != MessageBoxIcon::None)
        box->setIconPixmap(DrawIcon(options.icon, int(GetDpi({})) / 3));
    for (auto [code, button] : buttonCodes) {
        if (options.buttons & code)
            box->addButton(button);
        if (options.defaultButton == code)
            box->setDefaultButton(button);
    }
    box->setWindowModality(Qt::ApplicationModal);
    box->show();
    RunNested([&] { return !box->isVisible(); });
    QMessageBox::StandardButton pressed = box->standardButton(box->clickedButton());
    for (auto [code, button] : buttonCodes) {
        if (button == pressed)
            return code;
    }
    return 0;
}

bool ShowFileDialog(WindowId owner, const FileDialogOptions& options, std::u32string& path,
                    int32_t& format) {
    if (!Initialize())
        return false;
    FileDialog dialog(GetWidget(owner), ToQt(options.title));
    static QString lastFolder;  // in which something was chosen, while the program runs
    if (!lastFolder.isEmpty() && QDir().exists(lastFolder))
        dialog.setDirectory(lastFolder);
    for (const FileDialogOptions::Format& known : options.formats) {
        for (const std::u32string& pattern : known.patterns)
            dialog.endings += ToQt(pattern).mid(1);
    }
    dialog.setAcceptMode(options.save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setFileMode(options.save ? QFileDialog::AnyFile : QFileDialog::ExistingFile);

    QStringList filters;
    for (const FileDialogOptions::Format& known : options.formats) {
        QStringList patterns;
        for (const std::u32string& pattern : known.patterns)
            patterns += ToQt(pattern);
        filters += ToQt(known.description).trimmed() + " (" + patterns.join(' ') + ")";
    }
    dialog.setNameFilters(filters);
    // The ending of a new file follows the chosen format, also when the name has one already.
    auto follow = [&] {
        int index = dialog.GetFormat();
        QString extension = index < 0 ? QString() : ToQt(options.formats[index].extension);
        dialog.setDefaultSuffix(extension);
        if (extension.isEmpty() || !dialog.field)
            return;
        QString name = dialog.field->text();
        for (const QString& ending : dialog.endings) {
            if (name.endsWith(ending, Qt::CaseInsensitive)) {
                name = name.chopped(ending.size()) + "." + extension;
                dialog.field->setText(name);
                if (!dialog.typed.isEmpty())
                    dialog.typed = name;
                break;
            }
        }
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, follow);
    if (format >= 0 && format < filters.size())
        dialog.selectNameFilter(filters[format]);
    follow();
    if (!path.empty())
        dialog.selectFile(ToQt(path));

    QString chosen;
    QObject::connect(&dialog, &QFileDialog::fileSelected,
                     [&](const QString& file) { chosen = file; });
    Furnish(dialog);
    dialog.setWindowModality(Qt::ApplicationModal);
    dialog.show();
    RunNested([&] { return !dialog.isVisible(); });
    if (dialog.result() != QDialog::Accepted || chosen.isEmpty())
        return false;
    lastFolder = QFileInfo(chosen).absolutePath();
    path = FromQt(chosen);
    format = dialog.GetFormat();
    return true;
}

bool ShowColourDialog(WindowId owner, Colour& colour) {
    if (!Initialize())
        return false;
    QColorDialog dialog(QColor::fromRgb(colour), GetWidget(owner));
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    dialog.setWindowModality(Qt::ApplicationModal);
    dialog.show();
    RunNested([&] { return !dialog.isVisible(); });
    if (dialog.result() != QDialog::Accepted)
        return false;
    colour = dialog.selectedColor().rgb();
    return true;
}

}  // namespace Platform::Windowing
