// Qt's list view with a delegate that measures and draws films. The benchmarks compare our tables with it.
#pragma once
#include <QAbstractListModel>
#include <QListView>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <string>
#include <vector>

namespace films {

// Both benchmarks lay their rows out from these numbers. In a film's row, the poster ends at 45,
// the title starts 10 further right at 55 and ends at 310, which leaves `margin` free of the 320.
// The rectangles are relative to the row's top left corner.
constexpr QSize phone(320, 480);
constexpr int filmHeight = 60, margin = 10;
constexpr QRect poster(5, 5, 40, 50), title(55, 10, 255, 18), subtitle(55, 32, 255, 18);

// Texts that take one to four lines on a phone.
inline const std::vector<std::string>& stories() {
  // Built on the first call and kept, so the returned reference stays valid. The text grows with i
  // % 4: story 4 is just "Film 4", while story 7 repeats the added part three times.
  static const std::vector<std::string> all = [] {
    std::vector<std::string> all;
    for (int i = 0; i < 10000; ++i) {
      std::string story = "Film " + std::to_string(i);
      for (int part = 0; part < i % 4; ++part) story += " tells of a journey through the night and back";
      all.push_back(story);
    }
    return all;
  }();
  return all;
}
inline const QImage& picture() {
  static const QImage image = [] {
    QImage i(poster.size(), QImage::Format_ARGB32_Premultiplied);
    i.fill(Qt::darkCyan);
    return i;
  }();
  return image;
}
inline const QFont& font() {
  static const QFont f = [] {
    QFont f("DejaVu Sans");
    f.setPixelSize(14);
    return f;
  }();
  return f;
}

// Story rows have measured heights. Film and Plain rows are all `filmHeight` high, and only Film
// has a picture, a gradient and a second text.
enum class Kind { Story, Film, Plain };

class Model : public QAbstractListModel {
 public:
  explicit Model(int rows) : rows_(rows) {
    for (auto& s : stories()) texts_.push_back(QString::fromStdString(s));
  }
  int rowCount(const QModelIndex&) const override { return rows_; }
  QVariant data(const QModelIndex& index, int role) const override {
    // The text depends on the row number alone and wraps around at the end of the texts, so an
    // inserted row needs no text of its own.
    return role == Qt::DisplayRole ? texts_[index.row() % texts_.size()] : QVariant();
  }
  void insert(int row) {
    beginInsertRows({}, row, row);
    ++rows_;
    endInsertRows();
  }
  void remove(int row) {
    beginRemoveRows({}, row, row);
    --rows_;
    endRemoveRows();
  }

 private:
  QStringList texts_;
  int rows_;
};
class Drawer : public QStyledItemDelegate {
 public:
  explicit Drawer(Kind kind) : kind_(kind) {}
  QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex& index) const override {
    if (kind_ != Kind::Story) return {phone.width(), filmHeight};
    // The height is practically unlimited, so only the width of 320 - 2 * 10 = 300 restricts the
    // text. paint() must leave the same margins, or lines would wrap differently from the measured
    // ones.
    QRect available(0, 0, phone.width() - 2 * margin, 1000000);
    auto text = index.data().toString();
    return {phone.width(), metrics_.boundingRect(available, Qt::TextWordWrap, text).height() + 2 * margin};
  }
  void paint(QPainter* p, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    p->save();
    // From here on, coordinates count from the row's corner, as `poster` and `title` expect.
    // restore() undoes this before the next row is drawn.
    p->translate(option.rect.topLeft());
    p->setFont(font());
    auto text = index.data().toString();
    if (kind_ == Kind::Film) {
      QLinearGradient background(0, 0, 0, option.rect.height());
      background.setColorAt(0, Qt::white);
      background.setColorAt(1, Qt::lightGray);
      p->fillRect(QRect({}, option.rect.size()), background);
      p->drawImage(poster, picture());
      p->drawText(title, Qt::TextWordWrap, text);
      p->drawText(subtitle, Qt::TextWordWrap, "In the cinema");
    } else {
      p->drawText(QRect({}, option.rect.size()).adjusted(margin, margin, -margin, -margin), Qt::TextWordWrap, text);
    }
    p->restore();
  }

 private:
  Kind kind_;
  QFontMetrics metrics_{font()};
};
class List : public QListView {
 public:
  // The list owns neither the model nor the delegate, so both must outlive it.
  List(Model& model, Drawer& drawer) {
    setItemDelegate(&drawer);
    setModel(&model);
    // Makes the scroll bar count pixels, so that a step of `filmHeight` is exactly one row.
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setFrameShape(NoFrame);
    resize(phone);
    show();
    repaintAll();
  }
  void repaintAll() {
    // Qt postpones layout after a change until the event loop runs. No event loop runs here, so
    // the pending layout is done at once, before render() draws the rows.
    layOut();
    viewport()->render(&pixels_);
  }
  void layOut() { executeDelayedItemsLayout(); }

 private:
  QImage pixels_{phone, QImage::Format_RGB32};
};

// The three measurements: showing a list of 10,000 rows for the first time, scrolling by one row in each of 500 frames,
// and 1,000 single edits.
constexpr int frames = 500, edits = 1000;
inline void firstOfQt(Run& run) {
  Model model(10000);
  Drawer drawer(Kind::Story);
  for (auto _ : run) List list(model, drawer);
}
inline void scrollOfQt(Run& run) {
  Model model(1000);
  Drawer drawer(Kind::Film);
  List list(model, drawer);
  for (auto _ : run)
    for (int i = 0; i < frames; ++i) {
      // The last offset is 499 * 60 = 29,940, well within the 60,000 pixels of the 1,000 rows, so
      // each frame really moves. The next round jumps back to 0.
      list.verticalScrollBar()->setValue(i * filmHeight);
      list.repaintAll();
    }
}
inline void editOfQt(Run& run) {
  Model model(1000);
  Drawer drawer(Kind::Plain);
  List list(model, drawer);
  for (auto _ : run)
    for (int i = 0; i < edits; ++i) {
      // Even steps insert and odd steps remove, so a round ends with the 1,000 rows it began with.
      // Only the layout is measured, not drawing.
      i % 2 ? model.remove(3) : model.insert(700);
      list.layOut();
    }
}

}  // namespace films
