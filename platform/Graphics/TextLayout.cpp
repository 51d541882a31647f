#include "platform/Graphics/TextLayout.h"

#include <QTextLayout>
#include <algorithm>
#include <cmath>

#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIColor.h"

namespace {
using Formats = QList<QTextLayout::FormatRange>;

constexpr QChar newLine = QChar::LineSeparator, invisible = ' ', dots = QChar(0x2026);
constexpr double widest = 1e6;

struct LaidOutLine {
  std::shared_ptr<QTextLayout> text;  // shared by all lines, except for a truncated last one
  int number;                         // the index of this line in `text`
  int offset;                         // where `text` begins in the whole text
  double top, height;

  QTextLine line() const { return text->lineAt(number); }
  int start() const { return offset + line().textStart(); }
  int end() const { return start() + line().textLength(); }
  double caretX(int index) const { return line().cursorToX(std::clamp(index, start(), end()) - offset); }
};

QString qtString(const String& text) {
  auto units = text->utf16();
  auto string = QString::fromUtf16(units.data(), qsizetype(units.size()));
  string.replace("\r\n", QString(invisible) + newLine);
  string.replace('\n', newLine).replace('\r', newLine).replace(QChar::ParagraphSeparator, newLine);
  // An empty line needs a character, otherwise it would have no height.
  if (string.isEmpty() || string.endsWith(newLine)) string += invisible;
  return string;
}

Formats formatsOf(const NSAttributedString& text) {
  Formats result;
  for (auto& part : text.parts()) {
    QTextCharFormat format;
    if (auto font = as<UIFont>(part.attributes[NSFontAttributeName])) format.setFont(fontOf(*font));
    if (auto color = as<UIColor>(part.attributes[NSForegroundColorAttributeName]))
      format.setForeground(colorOf(color->CGColor()));
    if (!format.isEmpty()) result.append({int(part.range.location), int(part.range.length), format});
  }
  return result;
}

// Lays out one text: as many lines as fit. If some are left out, the last one is truncated, except in the line break
// modes that only wrap lines.
class Typesetter {
 public:
  Typesetter(QString text, Formats formats, const TextStyle& style, CGSize limit,
             std::shared_ptr<QTextLayout> source = nullptr)
      : wholeText(std::move(source)),
        text_(std::move(text)),
        formats_(std::move(formats)),
        style_(style),
        font_(fontOf(style.font ? *style.font : *UIFont::systemFontOfSize(12))),
        width_(limit.width > 0 ? std::min(limit.width, widest) : 0),
        height_(limit.height) {}

  std::vector<LaidOutLine> lines() {
    // endLayout() is never called for this layout, because Qt would measure all letters again the next time.
    if (wholeText) {
      wholeText->clearLayout();
    } else {
      wholeText = createLayout(text_, formats_, wrapMode());
      wholeText->beginLayout();
    }
    for (auto line = wholeText->createLine(); line.isValid(); line = wholeText->createLine()) {
      line.setLineWidth(width_);
      addLine({wholeText, int(lines_.size()), 0, 0, 0});
      isTruncated = !hasRoomForLastLine();
      if (isTruncated) break;
    }
    if (isTruncated) lines_.pop_back();
    double first = lines_[0].height;
    if (isTruncated && style_.lineBreakMode >= NSLineBreakByClipping) truncateLastLine();
    measureWidth();
    // The height never exceeds the limit, so the same lines are left out when the text is laid out again within `size`.
    // Only the first line is always included.
    size.height = std::min(lines_.back().top + lines_.back().height, std::max(height_, first));
    return std::move(lines_);
  }
  std::shared_ptr<QTextLayout> wholeText;  // the whole text with its measured letters
  CGSize size;                             // laying the text out again in this size gives the same lines
  bool isTruncated = false;

 private:
  QTextOption::WrapMode wrapMode() const {
    return style_.lineBreakMode == NSLineBreakByCharWrapping ? QTextOption::WrapAnywhere
                                                             : QTextOption::WrapAtWordBoundaryOrAnywhere;
  }
  std::shared_ptr<QTextLayout> createLayout(const QString& text, const Formats& formats,
                                            QTextOption::WrapMode wrap) const {
    constexpr Qt::AlignmentFlag alignments[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight, Qt::AlignJustify};
    bool isKnown = size_t(style_.alignment) < std::size(alignments);
    auto layout = std::make_shared<QTextLayout>(text, font_);
    layout->setFormats(formats);
    layout->setCacheEnabled(true);
    QTextOption option(isKnown ? alignments[style_.alignment] : Qt::AlignLeft);
    option.setWrapMode(wrap);
    if (wrap == QTextOption::WrapAnywhere) option.setFlags(QTextOption::IncludeTrailingSpaces);
    layout->setTextOption(option);
    return layout;
  }

  void addLine(LaidOutLine line) {
    auto qtLine = line.line();
    line.top = lines_.empty() ? 0 : lines_.back().top + lines_.back().height;
    line.height = qtLine.ascent() + qtLine.descent() + qtLine.leading();
    qtLine.setPosition({0, line.top + qtLine.leading()});
    lines_.push_back(line);
  }
  bool hasRoomForLastLine() const {
    bool isTooMany = style_.numberOfLines && lines_.size() > style_.numberOfLines;
    return lines_.size() == 1 || (!isTooMany && lines_.back().top + lines_.back().height <= height_ + 0.01);
  }

  // Finds a width in which all lines stay the same. Their natural width may be too small: Qt also breaks a line if a
  // letter leans out of it, or if a syllable with its hyphen is wider than the whole word. This can't be predicted,
  // because missing letters may come from any other font, so Qt has to try wider and wider lines.
  void measureWidth() {
    for (auto& line : lines_) size.width = std::max(size.width, line.line().naturalTextWidth());
    for (auto& line : lines_) {
      // A hyphen, or the part of a letter that leans out, is never wider than the line is high. So only lines that are
      // almost as long as the longest one are tried.
      bool isClose = line.line().naturalTextWidth() + line.height > size.width;
      for (double more = 0.25; isClose && size.width < width_ && !fitsInWidth(line.line(), size.width); more *= 2)
        size.width += more;
    }
    size.width = std::min(size.width, width_);
  }
  bool fitsInWidth(QTextLine line, double width) const {
    int length = line.textLength();
    line.setLineWidth(0);  // makes Qt break the line again, even if it is the last one and fits
    line.setLineWidth(width);
    bool fits = line.textLength() == length;
    // Left-aligned lines look the same in both widths, so the previous width needn't be restored. That saves time
    // for most texts.
    if (!fits || style_.alignment != NSTextAlignmentLeft) line.setLineWidth(width_);
    return fits;
  }

  void truncateLastLine() {
    int start = lines_.back().start();
    double height = lines_.back().height;  // the complete line has to fit when the text is laid out again
    auto end = text_.indexOf(newLine, start);
    auto rest = text_.mid(start, end < 0 ? -1 : end - start);
    Formats restFormats;
    for (auto f : formats_) {
      int from = std::max(f.start - start, 0), to = std::min(f.start + f.length - start, int(rest.size()));
      if (to > from) restFormats.append({from, to - from, f.format});
    }
    lines_.pop_back();
    bool hasDots = style_.lineBreakMode != NSLineBreakByClipping;
    std::shared_ptr<QTextLayout> last;
    double width = width_, over = 0;
    // The line may be wider than its parts: a letter can be wider at the end of a line than within its word, and the
    // dots can be wider in the font of the letter beside them. So the width is reduced until the line fits.
    do {
      last = hasDots ? layOutTruncatedLine(rest, restFormats, width) : layOutSingleLine(rest, restFormats);
      over = last->lineAt(0).naturalTextWidth() - width_;
      width -= std::max(over, 1.0);
    } while (hasDots && over > 0 && width > 0);
    addLine({last, 0, start, 0, 0});
    lines_.back().height = std::max(lines_.back().height, height);
  }
  std::shared_ptr<QTextLayout> layOutSingleLine(const QString& text, const Formats& formats) const {
    auto line = createLayout(text, formats, QTextOption::NoWrap);
    line->beginLayout();
    line->createLine().setLineWidth(width_);
    line->endLayout();
    return line;
  }

  // Returns the text as a single line in which dots replace everything that doesn't fit into `width`.
  std::shared_ptr<QTextLayout> layOutTruncatedLine(QString text, Formats formats, double width) {
    auto [from, to] = rangeToHide(text, formats, width);
    while (from > 0 && text[from - 1].isSpace()) --from;
    while (to < text.size() && text[to].isSpace()) ++to;
    text = text.left(from) + dots + text.mid(to);

    // The dots have the format of the text before them, or of the text after them if they come first.
    auto movedIndex = [&](int index) {
      if (!from) return index <= to ? 0 : index - to + 1;
      return index < from ? index : std::max(index, to) - to + from + 1;
    };
    for (auto& f : formats) {
      int start = movedIndex(f.start);
      f = {start, movedIndex(f.start + f.length) - start, f.format};
    }
    return layOutSingleLine(text, formats);
  }

  // Returns the start and end of the characters that don't fit and have to be left out.
  std::pair<int, int> rangeToHide(const QString& text, const Formats& formats, double width) {
    auto textLayout = createLayout(text, formats, QTextOption::WrapAnywhere);
    auto option = textLayout->textOption();
    option.setFlags(QTextOption::IncludeTrailingSpaces);
    textLayout->setTextOption(option);
    textLayout->beginLayout();
    auto line = textLayout->createLine();
    line.setLineWidth(widest);
    int length = int(text.size());
    double dotsWidth = QFontMetricsF(font_).horizontalAdvance(dots), textWidth = line.naturalTextWidth();
    double available = std::max(0.0, width - dotsWidth);
    size.width = std::min(width_, textWidth + dotsWidth);  // in a smaller width, more characters would be left out
    if (textWidth <= available)
      return {length, length};  // this line fits completely, and the dots stand for further lines

    // Returns how many characters fit, in reading order. In texts with mixed directions, their order on the line is
    // different.
    auto fittingLength = [&](double limit) {
      line.setLineWidth(0);
      line.setLineWidth(limit);
      return line.horizontalAdvance() > limit ? 0 : line.textLength();
    };
    if (style_.lineBreakMode == NSLineBreakByTruncatingTail) return {fittingLength(available), length};
    int from = 0;
    if (style_.lineBreakMode == NSLineBreakByTruncatingMiddle) {
      from = fittingLength(available / 2);
      if (!from) return {fittingLength(available), length};  // the start of a text says more than its end
      available /= 2;
    }
    double overflow = textWidth - available;
    int to = fittingLength(overflow);
    double removedWidth = !to ? 0 : text[to - 1].isSpace() ? line.naturalTextWidth() : line.horizontalAdvance();
    return {from, removedWidth < overflow ? textLayout->nextCursorPosition(to) : to};
  }

  const QString text_;
  const Formats formats_;
  const TextStyle& style_;
  const QFont font_;
  const double width_, height_;
  std::vector<LaidOutLine> lines_;
};
}  // namespace

struct TextLayout::Lines {
  Lines(const String& text, const Formats& formats, const TextStyle& style, CGSize limit)
      : style(style), length(int(text->length())) {
    applyTypesetter(Typesetter(qtString(text), formats, this->style, limit), limit.width);
  }
  // Lays out the text of `source` again. If no other TextLayout uses `source`, its measured letters are reused.
  Lines(const Lines& source, bool isOnlyUser, CGSize limit) : style(source.style), length(source.length) {
    auto& wholeText = source.wholeText;
    applyTypesetter(Typesetter(wholeText->text(), wholeText->formats(), style, limit, isOnlyUser ? wholeText : nullptr),
                    limit.width);
  }
  void applyTypesetter(Typesetter typesetter, CGFloat limit) {
    width = limit;
    laidOutLines = typesetter.lines();
    wholeText = typesetter.wholeText;
    isTruncated = typesetter.isTruncated;
    isClipped = isTruncated && style.lineBreakMode == NSLineBreakByClipping;
    if (length) size = typesetter.size;
  }
  const LaidOutLine& lineContaining(int index) const {
    auto after =
        std::find_if(laidOutLines.begin() + 1, laidOutLines.end(), [&](auto& line) { return line.start() > index; });
    return *(after - 1);
  }

  TextStyle style;
  std::shared_ptr<QTextLayout> wholeText;
  std::vector<LaidOutLine> laidOutLines;  // at least one, even for an empty text
  int length;
  double width;
  CGSize size;
  bool isTruncated, isClipped;
};

TextLayout::TextLayout(const String& text, const TextStyle& style, CGSize limit)
    : lines_(std::make_shared<Lines>(text ? text : String(""), Formats(), style, limit)) {}
TextLayout::TextLayout(const Ref<NSAttributedString>& text, const TextStyle& style, CGSize limit)
    : lines_(text ? std::make_shared<Lines>(text->string(), formatsOf(*text), style, limit)
                  : std::make_shared<Lines>("", Formats(), style, limit)) {}

void TextLayout::setLimit(CGSize limit) { lines_ = std::make_shared<Lines>(*lines_, lines_.use_count() == 1, limit); }

CGSize TextLayout::size() const { return lines_->size; }
size_t TextLayout::numberOfLines() const { return lines_->length ? lines_->laidOutLines.size() : 0; }
bool TextLayout::isTruncated() const { return lines_->isTruncated; }
CGFloat TextLayout::baselineOfLine(size_t i) const {
  auto line = lines_->laidOutLines.at(i).line();
  return line.y() + line.ascent();
}

void TextLayout::draw(const CGContextRef& context, CGPoint origin, const CGColorRef& color) const {
  if (!lines_->length) return;
  CGFloat overhang = lines_->laidOutLines[0].height;  // slanted letters may stick out that far
  CGRect bounds{origin, {std::min(lines_->width, widest), lines_->size.height}};
  paint(context, CGRectInset(bounds, -overhang, -overhang), [&](QPainter& p) {
    auto t = p.worldTransform();
    bool isStraight = t.type() <= QTransform::TxScale;
    if (lines_->isClipped) p.save(), p.setClipRect(qt(bounds), Qt::IntersectClip);
    p.setPen(colorOf(color));
    auto visible = t.inverted().mapRect(QRectF(p.window())).adjusted(0, -overhang, 0, overhang);
    for (size_t i = 0; i < lines_->laidOutLines.size(); ++i) {
      double top = origin.y + lines_->laidOutLines[i].top;
      if (top > visible.bottom() || top + lines_->laidOutLines[i].height < visible.top()) continue;
      // Letters are only sharp if the baseline is on a whole pixel.
      double baseline = (origin.y + baselineOfLine(i)) * t.m22() + t.dy();
      double shift = isStraight ? (std::round(baseline) - baseline) / t.m22() : 0;
      lines_->laidOutLines[i].line().draw(&p, {origin.x, origin.y + shift});
    }
    if (lines_->isClipped) p.restore();
  });
}

CGRect TextLayout::caretRectAtIndex(uint64_t index) const {
  int position = int(std::min<uint64_t>(index, uint64_t(lines_->length)));
  auto& line = lines_->lineContaining(position);
  return {{line.caretX(position), line.top}, {0, line.height}};
}
uint64_t TextLayout::indexAtPoint(CGPoint point) const {
  auto& lines = lines_->laidOutLines;
  auto below = std::find_if(lines.begin() + 1, lines.end(), [&](auto& line) { return line.top > point.y; });
  auto& line = *(below - 1);
  int index = line.line().xToCursor(point.x) + line.offset;
  if (below != lines.end() && index == line.end()) index = line.text->previousCursorPosition(index);
  return uint64_t(std::min(index, lines_->length));
}
std::vector<CGRect> TextLayout::rectsForRange(NSRange range) const {
  std::vector<CGRect> rects;
  int from = int(std::min<uint64_t>(range.location, uint64_t(lines_->length)));
  int to = int(std::min<uint64_t>(range.end(), uint64_t(lines_->length)));
  for (auto& line : lines_->laidOutLines)
    if (line.start() < to && line.end() > from) {
      double left = line.caretX(from), right = line.caretX(to);
      rects.push_back({{std::min(left, right), line.top}, {std::abs(right - left), line.height}});
    }
  return rects;
}
