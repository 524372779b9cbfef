/*
 * Starts and ends the Qt application under the windowing code, and gives it one fixed look
 * whatever the desktop's theme. Initialize prepares the environment, creates the application, then
 * sets style, palette and font and opens the queue; Shutdown takes this down in reverse. A change
 * of the screen's density passes through HandleDpiChange to the windows. The conversions at the
 * end translate texts, fonts and pictures for Qt.
 */
#include <clocale>

#include "Platform/Windowing/Painter.h"
#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

QPalette MakePalette() {
    QPalette palette(QColor(0xF0, 0xF0, 0xF0));
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::AlternateBase, QColor(0xF7, 0xF7, 0xF7));
    palette.setColor(QPalette::Text, QColor(0x1A, 0x1A, 0x1A));
    palette.setColor(QPalette::WindowText, QColor(0x1A, 0x1A, 0x1A));
    palette.setColor(QPalette::ButtonText, QColor(0x1A, 0x1A, 0x1A));
    palette.setColor(QPalette::Highlight, QColor(0x2A, 0x6F, 0xC9));
    palette.setColor(QPalette::HighlightedText, Qt::white);
    QColor gray(0x8C, 0x8C, 0x8C);
    // The calls above set a role for all colour groups, the disabled one included, so the gray has
    // to come after them.
    for (auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, gray);
    return palette;
}

class Style : public QProxyStyle {
public:
    Style() : QProxyStyle("fusion") {}
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* result) const override {
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons)
            return 0;
        return QProxyStyle::styleHint(hint, option, widget, result);
    }
};

// The desktop's own family, read before ApplyFont replaces the application's font. ToQt builds
// each font from it.
QString interfaceFamily;
// The density that the windows were last told of; HandleDpiChange measures the change against it.
double screenDpi = 96;

// For what Qt shows by itself; controls are given their fonts.
void ApplyFont() {
    screenDpi = QGuiApplication::primaryScreen()->logicalDotsPerInch();
    // 12 pixels at 96 dpi, 18 at 144.
    QApplication::setFont(ToQt(Font{int32_t(12 * screenDpi / 96)}));
}

// Every watched screen can report the same change. The first call stores the new density, so a
// further one finds a factor of 1 and stops.
void HandleDpiChange() {
    double factor = QGuiApplication::primaryScreen()->logicalDotsPerInch() / screenDpi;
    if (factor == 1)
        return;
    ApplyFont();
    std::vector<WindowId> windows = GetWindows();
    // Children hear of the change first, then the top windows get their new area: 800 x 600
    // becomes 1000 x 750 from 96 to 120 dpi. Each window is looked up anew, because a handler may
    // have destroyed it.
    for (WindowId window : windows) {
        if (Entry* entry = Find(window); entry && entry->child)
            Send(*entry, {.type = MessageType::DpiChanging});
    }
    for (WindowId window : windows) {
        Entry* entry = Find(window);
        if (!entry || entry->child)
            continue;
        Rect area = GetWindowRect(window);
        area.width = int32_t(area.width * factor);
        area.height = int32_t(area.height * factor);
        Send(*entry, {.type = MessageType::DpiChanged, .area = area});
    }
}

// X11 has one density for all monitors.
void Watch(QScreen* screen) {
    QObject::connect(screen, &QScreen::logicalDotsPerInchChanged, qApp, HandleDpiChange);
}

}  // namespace

// There is one attempt per process. After a failure, or after Shutdown, further calls return
// false.
bool Initialize() {
    static bool tried = false;
    if (qApp || std::exchange(tried, true))
        return qApp;
    if (!CanConnect())
        return false;
    // Our pixels are those of the screen, and only X11 lets a program place its windows and move
    // the cursor.
    qunsetenv("QT_SCALE_FACTOR");
    qunsetenv("QT_SCREEN_SCALE_FACTORS");
    // QApplication reads these variables in its constructor, so they must be set before it.
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    qputenv("QT_QPA_PLATFORM", "xcb");
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
    // The program reads its own arguments.
    static int count = 1;
    // QApplication keeps references to the count and the arguments, so they must live as long as
    // it does.
    static char name[] = "lumivex";
    static char* arguments[] = {name, nullptr};
    // Shutdown deletes it through qApp. On Unix the constructor loads the user's locale, so
    // LC_NUMERIC can be set only afterwards.
    new QApplication(count, arguments);
    // Numbers in files have a decimal point everywhere.
    std::setlocale(LC_NUMERIC, "C");
    QApplication::setQuitOnLastWindowClosed(false);
    // Pages are white, so a dark theme would show white text on them.
    interfaceFamily = QApplication::font().family();
    QApplication::setStyle(new Style);
    QApplication::setPalette(MakePalette());
    ApplyFont();
    for (QScreen* screen : QGuiApplication::screens())
        Watch(screen);
    QObject::connect(qApp, &QGuiApplication::screenAdded, Watch);
    OpenQueue();
    WatchCloseRequests();
    return true;
}

// Widgets must not outlive the QApplication, so it goes last. A second call finds qApp null and
// does nothing.
void Shutdown() {
    if (!qApp)
        return;
    for (WindowId window : GetWindows())
        DestroyWindow(window);
    CloseQueue();
    DeleteDestroyed();
    delete qApp;
}

// The names cross over: Qt's Base is the white of pages and fields, its Window the grey around
// controls. Hence Window is read from Base, and ButtonFace from Window. The results are opaque, as
// 0xFFF0F0F0 for ButtonFace.
Colour GetSystemColour(SystemColour colour) {
    QPalette palette = QApplication::palette();
    switch (colour) {
        case SystemColour::Window:
            return palette.color(QPalette::Base).rgb();
        case SystemColour::WindowText:
            return palette.color(QPalette::Text).rgb();
        case SystemColour::ButtonFace:
            return palette.color(QPalette::Window).rgb();
        case SystemColour::ButtonText:
            return palette.color(QPalette::WindowText).rgb();
        case SystemColour::Highlight:
            return palette.color(QPalette::Highlight).rgb();
        case SystemColour::HighlightText:
            return palette.color(QPalette::HighlightedText).rgb();
        case SystemColour::GrayText:
            return palette.color(QPalette::Disabled, QPalette::Text).rgb();
        case SystemColour::Workspace:
            return 0xFFABABAB;
    }
    return 0;
}

QString ToQt(std::u32string_view text) {
    return QString::fromUcs4(text.data(), qsizetype(text.size()));
}

std::u32string FromQt(const QString& text) {
    return text.toStdU32String();
}

QFont ToQt(Font font) {
    QFont result(interfaceFamily);
    // Qt refuses a pixel size of 0 or less. Pixels do not follow the density, so the caller has to
    // scale them.
    result.setPixelSize(std::max(font.pixels, 1));
    result.setBold(font.bold);
    // Texts grow evenly with the size, whatever the desktop's settings: layouts count on it.
    result.setHintingPreference(QFont::PreferVerticalHinting);
    return result;
}

// The image only refers to the pixels, which must outlive it. Rows follow each other without
// padding, 4 bytes a pixel.
QImage ToQt(const uint8_t* pixels, Size size) {
    return QImage(pixels, size.width, size.height, size.width * 4, QImage::Format_ARGB32);
}

}  // namespace Platform::Windowing
