#include "platform/Graphics/TextLayout.h"

#include <QTextLayout>
#include <cmath>

#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIColor.h"

namespace {
using Formats = QList<QTextLayout::FormatRange>;

constexpr QChar newLine = QChar::LineSeparator, nothingToSee = ' ', dots = QChar(0x2026);
constexpr double widest = 1e6;

struct SetLine {
  std::shared_ptr<QTextLayout> text;  // one for all lines, and another for a shortened last one
  int number;                         // in it
  int offset;                         // of its text in the whole
  double top, height;

  QTextLine line() const { return text->lineAt(number); }
  int start() const { return offset + line().textStart(); }
  int end() const { return start() + line().textLength(); }
  double x(int place) const { return line().cursorToX(std::clamp(place, start(), end()) - offset); }
};

QString plain(const String& text) {
  auto units = text->utf16();
  auto string = QString::fromUtf16(units.data(), qsizetype(units.size()));
  string.replace("\r\n", QString(nothingToSee) + newLine);
  string.replace('\n', newLine).replace('\r', newLine).replace(QChar::ParagraphSeparator, newLine);
  // A line that has nothing yet still has its height.
  if (string.isEmpty() || string.endsWith(newLine)) string += nothingToSee;
  return string;
}

Formats formats(const NSAttributedString& text) {
  Formats all;
  for (auto& part : text.parts()) {
    QTextCharFormat format;
    if (auto font = as<UIFont>(part.attributes[NSFontAttributeName])) format.setFont(fontOf(*font));
    if (auto color = as<UIColor>(part.attributes[NSForegroundColorAttributeName]))
      format.setForeground(colorOf(color->CGColor()));
    if (!format.isEmpty()) all.append({int(part.range.location), int(part.range.length), format});
  }
  return all;
}

// Sets one text: as many lines as fit, the last of them shortened if there is more.
class Setting {
 public:
  Setting(QString text, Formats formats, const TextStyle& style, CGSize limit,
          std::shared_ptr<QTextLayout> known = nullptr)
      : whole(std::move(known)),
        text_(std::move(text)),
        formats_(std::move(formats)),
        style_(style),
        font_(fontOf(style.font ? *style.font : *UIFont::systemFontOfSize(12))),
        width_(limit.width > 0 ? std::min(limit.width, widest) : 0),
        height_(limit.height) {}

  std::vector<SetLine> lines() {
    // The layout is never ended: beginning it anew would measure all letters again.
    if (whole) {
      whole->clearLayout();
    } else {
      whole = layout(text_, formats_, wrapping());
      whole->beginLayout();
    }
    for (auto line = whole->createLine(); line.isValid(); line = whole->createLine()) {
      line.setLineWidth(width_);
      add({whole, int(lines_.size()), 0, 0, 0});
      shortened = !hasRoomForLast();
      if (shortened) break;
    }
    if (shortened) lines_.pop_back();
    double first = lines_[0].height;
    if (shortened && style_.lineBreakMode >= NSLineBreakByClipping) shortenLast();
    measureWidth();
    // In no more height than there was, the same lines are left out again. The first one always stands.
    size.height = std::min(lines_.back().top + lines_.back().height, std::max(height_, first));
    return std::move(lines_);
  }
  std::shared_ptr<QTextLayout> whole;  // the text with its letters measured
  CGSize size;                         // the least in which all lines are set the same way
  bool shortened = false;

 private:
  QTextOption::WrapMode wrapping() const {
    return style_.lineBreakMode == NSLineBreakByCharWrapping ? QTextOption::WrapAnywhere
                                                             : QTextOption::WrapAtWordBoundaryOrAnywhere;
  }
  std::shared_ptr<QTextLayout> layout(const QString& text, const Formats& formats, QTextOption::WrapMode wrap) const {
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

  // Below the others.
  void add(SetLine line) {
    auto its = line.line();
    line.top = lines_.empty() ? 0 : lines_.back().top + lines_.back().height;
    line.height = its.ascent() + its.descent() + its.leading();
    its.setPosition({0, line.top + its.leading()});
    lines_.push_back(line);
  }
  bool hasRoomForLast() const {
    bool isTooMany = style_.numberOfLines && lines_.size() > style_.numberOfLines;
    return lines_.size() == 1 || (!isTooMany && lines_.back().top + lines_.back().height <= height_ + 0.01);
  }

  // The engine breaks a line that would just fit where a letter leans out of it, or where a syllable with its hyphen is
  // wider than the whole word. So it is asked, not second-guessed: any font may stand in for letters that one lacks.
  void measureWidth() {
    for (auto& line : lines_) size.width = std::max(size.width, line.line().naturalTextWidth());
    for (auto& line : lines_) {
      // What leans out, or a hyphen, is never wider than the line is high.
      bool isClose = line.line().naturalTextWidth() + line.height > size.width;
      for (double more = 0.25; isClose && size.width < width_ && !holdsItsText(line.line(), size.width); more *= 2)
        size.width += more;
    }
    size.width = std::min(size.width, width_);
  }
  bool holdsItsText(QTextLine line, double width) const {
    int length = line.textLength();
    line.setLineWidth(0);  // a last line that fits isn't broken anew
    line.setLineWidth(width);
    bool holds = line.textLength() == length;
    // On the left it stands the same way in either width, and most texts are measured there.
    if (!holds || style_.alignment != NSTextAlignmentLeft) line.setLineWidth(width_);
    return holds;
  }

  void shortenLast() {
    int start = lines_.back().start();
    double height = lines_.back().height;  // it has to fit again before it is shortened
    auto end = text_.indexOf(newLine, start);
    auto rest = text_.mid(start, end < 0 ? -1 : end - start);
    Formats its;
    for (auto f : formats_) {
      int from = std::max(f.start - start, 0), to = std::min(f.start + f.length - start, int(rest.size()));
      if (to > from) its.append({from, to - from, f.format});
    }
    lines_.pop_back();
    bool hasDots = style_.lineBreakMode != NSLineBreakByClipping;
    std::shared_ptr<QTextLayout> last;
    double width = width_, over = 0;
    do {  // a letter can be wider at an end than within its word, and dots wider in the font beside them
      last = hasDots ? withDots(rest, its, width) : oneLine(rest, its);
      over = last->lineAt(0).naturalTextWidth() - width_;
      width -= std::max(over, 1.0);
    } while (hasDots && over > 0 && width > 0);
    add({last, 0, start, 0, 0});
    lines_.back().height = std::max(lines_.back().height, height);
  }
  std::shared_ptr<QTextLayout> oneLine(const QString& text, const Formats& formats) const {
    auto line = layout(text, formats, QTextOption::NoWrap);
    line->beginLayout();
    line->createLine().setLineWidth(width_);
    line->endLayout();
    return line;
  }

  // Puts dots in the place of what has no room in a width.
  std::shared_ptr<QTextLayout> withDots(QString text, Formats formats, double width) {
    auto [from, to] = withoutRoom(text, formats, width);
    while (from > 0 && text[from - 1].isSpace()) --from;
    while (to < text.size() && text[to].isSpace()) ++to;
    text = text.left(from) + dots + text.mid(to);

    // The dots look like what stands before them, or behind them where they come first.
    auto moved = [&](int place) {
      if (!from) return place <= to ? 0 : place - to + 1;
      return place < from ? place : std::max(place, to) - to + from + 1;
    };
    for (auto& f : formats) {
      int start = moved(f.start);
      f = {start, moved(f.start + f.length) - start, f.format};
    }
    return oneLine(text, formats);
  }

  // From where to where a text is left out.
  std::pair<int, int> withoutRoom(const QString& text, const Formats& formats, double width) {
    auto one = layout(text, formats, QTextOption::WrapAnywhere);
    auto option = one->textOption();
    option.setFlags(QTextOption::IncludeTrailingSpaces);
    one->setTextOption(option);
    one->beginLayout();
    auto line = one->createLine();
    line.setLineWidth(widest);
    int length = int(text.size());
    double wide = QFontMetricsF(font_).horizontalAdvance(dots), whole = line.naturalTextWidth();
    double room = std::max(0.0, width - wide);
    size.width = std::min(width_, whole + wide);  // in less, more would be left out
    if (whole <= room) return {length, length};   // only a further line is missing

    // In the order in which it is read: where directions mix, that is not the order on the line.
    auto fitting = [&](double part) {
      line.setLineWidth(0);
      line.setLineWidth(part);
      return line.horizontalAdvance() > part ? 0 : line.textLength();
    };
    if (style_.lineBreakMode == NSLineBreakByTruncatingTail) return {fitting(room), length};
    int from = 0;
    if (style_.lineBreakMode == NSLineBreakByTruncatingMiddle) {
      from = fitting(room / 2);
      if (!from) return {fitting(room), length};  // its beginning says more than its end
      room /= 2;
    }
    double hidden = whole - room;
    int to = fitting(hidden);
    double reached = !to ? 0 : text[to - 1].isSpace() ? line.naturalTextWidth() : line.horizontalAdvance();
    return {from, reached < hidden ? one->nextCursorPosition(to) : to};
  }

  const QString text_;
  const Formats formats_;
  const TextStyle& style_;
  const QFont font_;
  const double width_, height_;
  std::vector<SetLine> lines_;
};
}  // namespace

struct TextLayout::Lines {
  Lines(const String& text, const Formats& formats, const TextStyle& style, CGSize limit)
      : style(style), length(int(text->length())) {
    set(Setting(plain(text), formats, this->style, limit), limit.width);
  }
  // Another text's lines once more, which are given up for it when nobody else needs them.
  Lines(const Lines& known, bool isLast, CGSize limit) : style(known.style), length(known.length) {
    auto& whole = known.whole;
    set(Setting(whole->text(), whole->formats(), style, limit, isLast ? whole : nullptr), limit.width);
  }
  void set(Setting setting, CGFloat limit) {
    width = limit;
    all = setting.lines();
    whole = setting.whole;
    shortened = setting.shortened;
    clipped = shortened && style.lineBreakMode == NSLineBreakByClipping;
    if (length) size = setting.size;
  }
  const SetLine& at(int place) const {
    auto after = std::find_if(all.begin() + 1, all.end(), [&](auto& line) { return line.start() > place; });
    return *(after - 1);
  }

  TextStyle style;
  std::shared_ptr<QTextLayout> whole;
  std::vector<SetLine> all;  // never empty
  int length;
  double width;
  CGSize size;
  bool shortened, clipped;
};

TextLayout::TextLayout(const String& text, const TextStyle& style, CGSize limit)
    : lines_(std::make_shared<Lines>(text ? text : String(""), Formats(), style, limit)) {}
TextLayout::TextLayout(const Ref<NSAttributedString>& text, const TextStyle& style, CGSize limit)
    : lines_(text ? std::make_shared<Lines>(text->string(), formats(*text), style, limit)
                  : std::make_shared<Lines>("", Formats(), style, limit)) {}

void TextLayout::setLimit(CGSize limit) { lines_ = std::make_shared<Lines>(*lines_, lines_.use_count() == 1, limit); }

CGSize TextLayout::size() const { return lines_->size; }
size_t TextLayout::numberOfLines() const { return lines_->length ? lines_->all.size() : 0; }
bool TextLayout::isShortened() const { return lines_->shortened; }
CGFloat TextLayout::baselineOfLine(size_t i) const {
  auto line = lines_->all.at(i).line();
  return line.y() + line.ascent();
}

void TextLayout::draw(const CGContextRef& context, CGPoint origin, const CGColorRef& color) const {
  if (!lines_->length) return;
  CGFloat overhang = lines_->all[0].height;  // of slanted letters
  CGRect bounds{origin, {std::min(lines_->width, widest), lines_->size.height}};
  paint(context, CGRectInset(bounds, -overhang, -overhang), [&](QPainter& p) {
    auto t = p.worldTransform();
    bool isStraight = t.type() <= QTransform::TxScale;
    if (lines_->clipped) p.save(), p.setClipRect(qt(bounds), Qt::IntersectClip);
    p.setPen(colorOf(color));
    auto seen = t.inverted().mapRect(QRectF(p.window())).adjusted(0, -overhang, 0, overhang);
    for (size_t i = 0; i < lines_->all.size(); ++i) {
      double top = origin.y + lines_->all[i].top;
      if (top > seen.bottom() || top + lines_->all[i].height < seen.top()) continue;
      double baseline = (origin.y + baselineOfLine(i)) * t.m22() + t.dy();  // on a whole pixel letters are sharp
      double shift = isStraight ? (std::round(baseline) - baseline) / t.m22() : 0;
      lines_->all[i].line().draw(&p, {origin.x, origin.y + shift});
    }
    if (lines_->clipped) p.restore();
  });
}

CGRect TextLayout::caretRectAtIndex(uint64_t index) const {
  int place = int(std::min<uint64_t>(index, uint64_t(lines_->length)));
  auto& line = lines_->at(place);
  return {{line.x(place), line.top}, {0, line.height}};
}
uint64_t TextLayout::indexAtPoint(CGPoint point) const {
  auto& all = lines_->all;
  auto below = std::find_if(all.begin() + 1, all.end(), [&](auto& line) { return line.top > point.y; });
  auto& line = *(below - 1);
  int place = line.line().xToCursor(point.x) + line.offset;
  if (below != all.end() && place == line.end()) place = line.text->previousCursorPosition(place);
  return uint64_t(std::min(place, lines_->length));
}
std::vector<CGRect> TextLayout::rectsForRange(NSRange range) const {
  std::vector<CGRect> rects;
  int from = int(std::min<uint64_t>(range.location, uint64_t(lines_->length)));
  int to = int(std::min<uint64_t>(range.end(), uint64_t(lines_->length)));
  for (auto& line : lines_->all)
    if (line.start() < to && line.end() > from) {
      double left = line.x(from), right = line.x(to);
      rects.push_back({{std::min(left, right), line.top}, {std::abs(right - left), line.height}});
    }
  return rects;
}
