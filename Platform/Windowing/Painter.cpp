/*
 * Draws text, fills, frames and images through a QPainter, and measures text with Qt's font
 * metrics. Without a target the drawing calls do nothing, while measuring needs only the font.
 * Pen, font and clip stay set on the target between calls, so each method sets those it depends
 * on, and a clip holds until SetClip changes it.
 */
#include "Platform/Windowing/Painter.h"

#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {

Size Painter::MeasureText(std::u32string_view text) const {
    // Qualified because the member of the same name hides the free function.
    return Windowing::MeasureText(font, text);
}

void Painter::DrawText(std::u32string_view text, Rect area, TextLayout layout,
                       Alignment alignment) {
    if (!target || text.empty())
        return;
    int flags = alignment == Alignment::Left     ? Qt::AlignLeft
                : alignment == Alignment::Centre ? Qt::AlignHCenter
                                                 : Qt::AlignRight;
    QString shown = ToQt(text);
    target->setFont(ToQt(font));
    target->setPen(QColor::fromRgb(textColour));
    if (layout == TextLayout::OneLine) {
        flags |= Qt::AlignVCenter | Qt::TextSingleLine;
        // Measured with the target's metrics, so the font must be set before this.
        shown = target->fontMetrics().elidedText(shown, Qt::ElideRight, area.width);
    } else if (layout == TextLayout::Wrapped) {
        flags |= Qt::TextWordWrap;
    }
    target->drawText(ToQt(area), flags, shown);
}

void Painter::Fill(Rect area, Colour colour) {
    if (target)
        target->fillRect(ToQt(area), QColor::fromRgb(colour));
}

void Painter::DrawFrame(Rect area, Colour colour) {
    Fill({area.x, area.y, area.width, 1}, colour);
    // The last row inside: an area at y 0 with height 10 has it at 9.
    Fill({area.x, area.y + area.height - 1, area.width, 1}, colour);
    Fill({area.x, area.y, 1, area.height}, colour);
    Fill({area.x + area.width - 1, area.y, 1, area.height}, colour);
}

void Painter::DrawFocusFrame(Rect area) {
    if (!target)
        return;
    target->setPen(QPen(QColor::fromRgb(textColour), 1, Qt::DotLine));
    target->setBrush(Qt::NoBrush);
    target->drawRect(ToQt(area).adjusted(0, 0, -1, -1));
}

void Painter::DrawImage(const uint8_t* pixels, Size size, bool hasAlpha, bool bottomUp, Rect area) {
    if (!target || !pixels || size.width <= 0 || size.height <= 0)
        return;
    // Rows are taken as width * 4 bytes without padding, so 3 pixels fill 12 bytes. QImage does
    // not copy the pixels; they must stay valid until the drawing below is done.
    QImage image(pixels, size.width, size.height, size.width * 4,
                 hasAlpha ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    target->setRenderHint(QPainter::SmoothPixmapTransform);
    target->drawImage(ToQt(area), bottomUp ? image.mirrored() : image);
}

void Painter::SetClip(Rect area) {
    if (!target)
        return;
    // Only a rectangle equal to the default one lifts the clip.
    if (area == Rect())
        target->setClipping(false);
    else
        target->setClipRect(ToQt(area));
}

int32_t GetTextHeight(Font font) {
    return QFontMetrics(ToQt(font)).height();
}

Size MeasureText(Font font, std::u32string_view text) {
    // Empty text measures 0 x 0, without the height of a line.
    if (text.empty())
        return {};
    QFontMetrics metrics(ToQt(font));
    return {metrics.horizontalAdvance(ToQt(text)), metrics.height()};
}

Size MeasureWrappedText(Font font, std::u32string_view text, int32_t width) {
    if (text.empty())
        return {};
    // The width limits the lines and the height of 0 does not limit the result. A single word
    // wider than that is not broken, so the returned width can exceed the one given.
    QRect area =
        QFontMetrics(ToQt(font)).boundingRect(QRect(0, 0, width, 0), Qt::TextWordWrap, ToQt(text));
    return {area.width(), area.height()};
}

}  // namespace Platform::Windowing
