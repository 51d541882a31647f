// Tables of films, against Qt's list view with a delegate that measures and draws the same.
#include <QAbstractListModel>
#include <QApplication>
#include <QListView>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <cmath>

#include "benchmarks/Comparison.h"
#include "platform/CoreAnimation/CAGradientLayer.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Graphics/NSString+Drawing.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"

namespace {

constexpr QSize phone(320, 480);
constexpr int filmHeight = 60, margin = 10;
constexpr QRect poster(5, 5, 40, 50), title(55, 10, 255, 18), subtitle(55, 32, 255, 18);

// One to four lines on a phone.
const std::vector<std::string>& stories() {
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
const QImage& picture() {
  static const QImage image = [] {
    QImage i(poster.size(), QImage::Format_ARGB32_Premultiplied);
    i.fill(Qt::darkCyan);
    return i;
  }();
  return image;
}
const QFont& font() {
  static const QFont f = [] {
    QFont f("DejaVu Sans");
    f.setPixelSize(14);
    return f;
  }();
  return f;
}

// ---- ours

enum class Kind { Story, Film, Plain };

class GradientView : public UIView {
  OBJECT(GradientView, UIView)
  Class& layerClass() const override { return CAGradientLayer::theClass(); }
};
IMPLEMENT(GradientView)

class FilmSource : public NSObject, public UITableViewDataSource, public UITableViewDelegate {
  OBJECT(FilmSource, NSObject)
  Kind kind = Kind::Story;
  int64_t rows = 0;
  std::vector<String> texts;
  Ref<UIFont> ownFont = UIFont::fontWithNameSize("DejaVu Sans", 14);
  Ref<UIImage> image = make<UIImage>(imageOf(picture()));

  void fill(Kind shown, int64_t count) {
    kind = shown;
    rows = count;
    for (int64_t i = 0; i < count; ++i) texts.push_back(stories()[size_t(i) % stories().size()]);
  }
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t) override { return rows; }
  CGFloat tableViewHeightForRowAtIndexPath(TableView, const IndexPath& path) override {
    if (kind != Kind::Story) return filmHeight;
    CGSize room{phone.width() - 2.0 * margin, 1e6};
    return sizeWithFontConstrainedToSizeLineBreakMode(texts[size_t(path->row())], ownFont, room,
                                                      NSLineBreakByWordWrapping)
               .height +
           2 * margin;
  }
  Ref<UILabel> labelIn(const Ref<UITableViewCell>& cell, CGRect frame, int64_t tag) {
    auto label = make<UILabel>(frame);
    label->setFont(ownFont);
    label->setTag(tag);
    label->setNumberOfLines(0);
    label->setOpaque(false);
    cell->contentView()->addSubview(label);
    return label;
  }
  Ref<UITableViewCell> makeCell() {
    auto cell = make<UITableViewCell>(UITableViewCellStyleDefault, String("film"));
    if (kind == Kind::Film) {
      auto back = make<GradientView>();
      as<CAGradientLayer>(back->layer())
          ->setColors(arrayOf(UIColor::whiteColor()->CGColor(), UIColor::lightGrayColor()->CGColor()));
      cell->setBackgroundView(back);
      auto view = make<UIImageView>(cg(QRectF(poster)));
      view->setImage(image);
      cell->contentView()->addSubview(view);
      labelIn(cell, cg(QRectF(title)), 1);
      labelIn(cell, cg(QRectF(subtitle)), 2)->setText("In the cinema");
    } else {
      labelIn(cell, {}, 1);
    }
    return cell;
  }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override {
    auto cell = table->dequeueReusableCellWithIdentifier("film");
    if (!cell) cell = makeCell();
    auto label = as<UILabel>(cell->viewWithTag(1));
    label->setText(texts[size_t(path->row()) % texts.size()]);
    if (kind != Kind::Film) label->setFrame(CGRectInset({{}, table->rectForRowAtIndexPath(path).size}, margin, margin));
    return cell;
  }
};
IMPLEMENT(FilmSource)

struct Shown {
  explicit Shown(const Ref<FilmSource>& films) {
    table->setDelegate(Ref<UIScrollViewDelegate>(films.get()));
    table->setDataSource(Ref<UITableViewDataSource>(films.get()));
    window->addSubview(table);
    window->setHidden(false);
    picture.update();
  }
  Ref<UIWindow> window = make<UIWindow>(CGRectMake(0, 0, phone.width(), phone.height()));
  Ref<UITableView> table = make<UITableView>(window->bounds(), UITableViewStylePlain);
  ScreenPicture picture{window->layer(), 1};
};

void first(Run& run) {
  auto films = make<FilmSource>();
  films->fill(Kind::Story, 10000);
  for (auto _ : run) Shown shown(films);
}
constexpr int frames = 500, edits = 1000;
void scroll(Run& run) {
  auto films = make<FilmSource>();
  films->fill(Kind::Film, 1000);
  Shown shown(films);
  for (auto _ : run)
    for (int i = 0; i < frames; ++i) {
      shown.table->setContentOffset({0, CGFloat(i * filmHeight)});
      shown.picture.update();
    }
}
void edit(Run& run) {
  auto films = make<FilmSource>();
  films->fill(Kind::Plain, 1000);
  Shown shown(films);
  for (auto _ : run)
    for (int i = 0; i < edits; ++i) {
      auto path = make<NSArray>(std::vector<Object>{NSIndexPath::indexPathForRowInSection(i % 2 ? 3 : 700, 0)});
      films->rows += i % 2 ? -1 : 1;
      i % 2 ? shown.table->deleteRowsAtIndexPathsWithRowAnimation(path, UITableViewRowAnimationNone)
            : shown.table->insertRowsAtIndexPathsWithRowAnimation(path, UITableViewRowAnimationNone);
      shown.window->layoutIfNeeded();
    }
}

// ---- Qt's

class Model : public QAbstractListModel {
 public:
  explicit Model(int rows) : rows_(rows) {
    for (auto& s : stories()) texts_.push_back(QString::fromStdString(s));
  }
  int rowCount(const QModelIndex&) const override { return rows_; }
  QVariant data(const QModelIndex& index, int role) const override {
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
    QRect room(0, 0, phone.width() - 2 * margin, 1000000);
    auto text = index.data().toString();
    return {phone.width(), metrics_.boundingRect(room, Qt::TextWordWrap, text).height() + 2 * margin};
  }
  void paint(QPainter* p, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    p->save();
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
  List(Model& model, Drawer& drawer) {
    setItemDelegate(&drawer);
    setModel(&model);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setFrameShape(NoFrame);
    resize(phone);
    show();
    repaintAll();
  }
  void repaintAll() {
    layOut();
    viewport()->render(&pixels_);
  }
  void layOut() { executeDelayedItemsLayout(); }

 private:
  QImage pixels_{phone, QImage::Format_RGB32};
};

void firstOfQt(Run& run) {
  Model model(10000);
  Drawer drawer(Kind::Story);
  for (auto _ : run) List list(model, drawer);
}
void scrollOfQt(Run& run) {
  Model model(1000);
  Drawer drawer(Kind::Film);
  List list(model, drawer);
  for (auto _ : run)
    for (int i = 0; i < frames; ++i) {
      list.verticalScrollBar()->setValue(i * filmHeight);
      list.repaintAll();
    }
}
void editOfQt(Run& run) {
  Model model(1000);
  Drawer drawer(Kind::Plain);
  List list(model, drawer);
  for (auto _ : run)
    for (int i = 0; i < edits; ++i) {
      i % 2 ? model.remove(3) : model.insert(700);
      list.layOut();
    }
}

const bool rows[] = {compare("table-first", first, firstOfQt), compare("table-scroll", scroll, scrollOfQt, frames),
                     compare("table-edit", edit, editOfQt, edits)};

}  // namespace
