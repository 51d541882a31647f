// Compares scrolling a grid of films with Qt's list view in icon mode, whose delegate draws the same cells.
#include <QAbstractListModel>
#include <QListView>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

#include "benchmarks/Comparison.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UICollectionView.h"
#include "platform/UIKit/Lists/UICollectionViewFlowLayout.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"

namespace {

// Both sides show the same films in a grid and move it down one row per frame, drawing into a
// picture after each step. The tablet holds 8 columns and 8 rows of cells, and the films fill 625
// rows. The last frame starts at row 499, so scrolling never reaches the end, where frames would
// stop changing. Setup and the first drawing happen before the timed loop on both sides.
constexpr int films = 5000, frames = 500;
constexpr QSize tablet(768, 1024), film(96, 128);
// Both are relative to the cell's corner and fit in its 96 by 128 points: the poster leaves 8 on
// each side, and the title ends at 124.
constexpr QRect poster(8, 4, 80, 100), title(4, 108, 88, 16);

// Has exactly the poster's size, so neither side has to scale it. Both sides draw this one image.
const QImage& picture() {
  static const QImage image = [] {
    QImage i(poster.size(), QImage::Format_ARGB32_Premultiplied);
    i.fill(Qt::darkCyan);
    return i;
  }();
  return image;
}

class FilmGrid : public NSObject, public UICollectionViewDataSource {
  OBJECT(FilmGrid, NSObject)
  Ref<UIFont> font = UIFont::fontWithNameSize("DejaVu Sans", 11);
  Ref<UIImage> image = make<UIImage>(imageOf(picture()));

  // Sets up what is the same for every film, so that a reused cell needs just a new text. The tag
  // is how the data source finds the label again.
  Ref<UICollectionViewCell> makeCell() {
    auto cell = make<UICollectionViewCell>();
    auto view = make<UIImageView>(cg(QRectF(poster)));
    view->setImage(image);
    cell->contentView()->addSubview(view);
    auto label = make<UILabel>(cg(QRectF(title)));
    label->setFont(font);
    label->setOpaque(false);
    label->setTag(1);
    cell->contentView()->addSubview(label);
    return cell;
  }
  int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t) override { return films; }
  // Relies on `scroll` having registered a maker under "film". Reused cells still show their
  // previous title, so the text is set every time.
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView view, const IndexPath& path) override {
    auto cell = view->dequeueReusableCellWithReuseIdentifierForIndexPath("film", path);
    as<UILabel>(cell->viewWithTag(1))->setText("Film " + std::to_string(path->item()));
    return cell;
  }
};
IMPLEMENT(FilmGrid)

// Draws one pixel per point, as Qt does in this benchmark. Texts are drawn at the device's scale, so this function sets
// it to 1.
void scroll(Run& run) {
  // Keeps the old scale, which is put back at the end. An early return in between would leave the
  // changed scale to later benchmarks.
  auto device = std::exchange(DeviceProfile::current().scale, 1);
  auto source = make<FilmGrid>();
  auto layout = make<UICollectionViewFlowLayout>();
  layout->setItemSize({film.width(), film.height()});
  // Without gaps, 768 / 96 gives exactly 8 columns, and a row is as high as a cell. The scroll
  // step depends on that.
  layout->setMinimumInteritemSpacing(0);
  layout->setMinimumLineSpacing(0);
  auto window = make<UIWindow>(CGRectMake(0, 0, tablet.width(), tablet.height()));
  window->setBackgroundColor(UIColor::whiteColor());
  auto view = make<UICollectionView>(window->bounds(), layout);
  // The maker refers to `source` and is called whenever a new cell is needed, so `source` is
  // declared before the view and outlives it.
  view->registerMakerForCellWithReuseIdentifier([&] { return source->makeCell(); }, "film");
  view->setDataSource(Ref<UICollectionViewDataSource>(source.get()));
  window->addSubview(view);
  window->setHidden(false);
  ScreenPicture shown(window->layer(), 1);
  // Draws the first screen untimed, so the loop measures scrolling and not the creation of the
  // first cells.
  shown.update();
  for (auto _ : run)
    for (int i = 0; i < frames; ++i) {
      // A step of 128 points brings one row of 8 new cells into view and moves 8 out.
      view->setContentOffset({0, CGFloat(i * film.height())});
      shown.update();
    }
  DeviceProfile::current().scale = device;
}

class Titles : public QAbstractListModel {
 public:
  int rowCount(const QModelIndex&) const override { return films; }
  QVariant data(const QModelIndex& index, int role) const override {
    // Views ask for many roles per item, such as icons and colours. An invalid value means there
    // is nothing to show for them.
    return role == Qt::DisplayRole ? "Film " + QString::number(index.row()) : QVariant();
  }
};
class FilmDrawer : public QStyledItemDelegate {
 public:
  // Sets pixels instead of points, so that the size doesn't depend on the screen's resolution.
  FilmDrawer() { font_.setPixelSize(11); }
  QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override { return film; }
  void paint(QPainter* p, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    p->setFont(font_);
    p->setRenderHints(p->renderHints(), false);  // Qt is ten times slower here with them
    p->drawImage(poster.translated(option.rect.topLeft()), picture());
    p->drawText(title.translated(option.rect.topLeft()), Qt::AlignLeft | Qt::AlignVCenter, index.data().toString());
  }

 private:
  QFont font_{"DejaVu Sans"};
};

void scrollOfQt(Run& run) {
  Titles model;
  FilmDrawer drawer;
  QListView list;
  list.setViewMode(QListView::IconMode);
  // Lets the view measure one item and use its size for all 5,000.
  list.setUniformItemSizes(true);
  list.setItemDelegate(&drawer);
  list.setModel(&model);
  // The loop sets the scroll bar to pixel offsets. When scrolling per item, the same values would
  // mean something else.
  list.setVerticalScrollMode(QListView::ScrollPerPixel);
  // The scroll bar and the frame would take pixels from the width, and a viewport narrower than
  // 768 holds only 7 columns.
  list.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  list.setFrameShape(QListView::NoFrame);
  list.resize(tablet);
  list.show();
  QImage pixels(tablet, QImage::Format_RGB32);
  list.viewport()->render(&pixels);
  for (auto _ : run)
    for (int i = 0; i < frames; ++i) {
      list.verticalScrollBar()->setValue(i * film.height());
      list.viewport()->render(&pixels);
    }
}

// Times are divided by the 500 frames, so the row shows the time of one.
const bool row = compare("collection-scroll", scroll, scrollOfQt, frames);

}  // namespace
