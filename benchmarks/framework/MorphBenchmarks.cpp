// Compares moving 500 pictures from one grid layout to another with a painter that only draws the same frames.
#include <QPainter>

#include "benchmarks/Comparison.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewGridLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewMorphableLayout.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Graphics/Qt.h"
#include "platform/UIKit/Lists/UICollectionView.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UIWindow.h"

namespace {

constexpr int pictures = 500, frames = 60;
constexpr QSize tablet(768, 1024);

// Each item has an image of its own.
const std::vector<QImage>& images() {
  static const std::vector<QImage> all = [] {
    std::vector<QImage> images;
    for (int i = 0; i < pictures; ++i) {
      images.emplace_back(192, 256, QImage::Format_RGB32);
      images.back().fill(QColor::fromHsv(i * 7 % 360, 150, 200));
      QPainter(&images.back()).fillRect(40, 40, 100, 100, Qt::white);
    }
    return images;
  }();
  return all;
}

class PictureWall : public NSObject, public UICollectionViewDataSource {
  OBJECT(PictureWall, NSObject)
  PictureWall() {
    for (auto& image : images()) shown.push_back(make<UIImage>(imageOf(image)));
    view = make<UICollectionView>(window->bounds(), layout);
    view->registerMakerForCellWithReuseIdentifier([this] { return newCell(); }, "picture");
    window->addSubview(view);
    window->setHidden(false);
  }
  static Ref<QWCollectionViewGridLayout> gridOf(int rows, int columns) {
    auto row = make<NSMutableArray>(), page = make<NSMutableArray>();
    for (int i = 0; i < columns; ++i) row->addObject(box(1.0 / columns));
    for (int i = 0; i < rows; ++i) page->addObject(row);
    auto grid = make<QWCollectionViewGridLayout>();
    grid->setPages(arrayOf(page));
    return grid;
  }
  Ref<UICollectionViewCell> newCell() const {
    auto cell = make<UICollectionViewCell>();
    auto shown = make<UIImageView>(cell->contentView()->bounds());
    shown->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    shown->setTag(1);
    cell->contentView()->addSubview(shown);
    return cell;
  }
  int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t) override { return pictures; }
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView view, const IndexPath& path) override {
    auto cell = view->dequeueReusableCellWithReuseIdentifierForIndexPath("picture", path);
    as<UIImageView>(cell->viewWithTag(1))->setImage(shown[size_t(path->item())]);
    return cell;
  }
  void morph(const std::function<void()>& show) {
    for (int i = 0; i < frames; ++i) {
      layout->setMorphRatio((i + 0.5) / frames);
      show();
    }
  }

  std::vector<Ref<UIImage>> shown;
  Ref<QWCollectionViewMorphableLayout> layout =
      QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(gridOf(4, 4), gridOf(8, 8)));
  Ref<UIWindow> window = make<UIWindow>(CGRectMake(0, 0, tablet.width(), tablet.height()));
  Ref<UICollectionView> view;
};
IMPLEMENT(PictureWall)

Ref<PictureWall> newWall() {
  auto wall = make<PictureWall>();
  wall->view->setDataSource(Ref<UICollectionViewDataSource>(wall.get()));
  return wall;
}

void morphOnScreen(Run& run) {
  auto wall = newWall();
  ScreenPicture shown(wall->window->layer(), 1);
  shown.update();
  for (auto _ : run) wall->morph([&] { shown.update(); });
}

void paintSameFrames(Run& run) {
  std::vector<std::vector<std::pair<int64_t, QRectF>>> itemFrames;
  {
    auto wall = newWall();
    wall->window->layoutIfNeeded();
    wall->morph([&] {
      wall->window->layoutIfNeeded();
      auto& frame = itemFrames.emplace_back();
      auto paths = wall->view->indexPathsForVisibleItems();
      for (auto& each : paths) {
        auto path = as<NSIndexPath>(each);
        auto itemFrame = wall->view->cellForItemAtIndexPath(path)->frame();
        frame.emplace_back(path->item(), qt(wall->view->convertRectToView(itemFrame, nullptr)));
      }
    });
  }
  QImage pixels(tablet, QImage::Format_RGB32);
  for (auto _ : run)
    for (auto& frame : itemFrames) {
      QPainter painter(&pixels);
      painter.setRenderHint(QPainter::SmoothPixmapTransform);
      painter.fillRect(pixels.rect(), Qt::black);
      for (auto& [item, itemFrame] : frame) painter.drawImage(itemFrame, images()[size_t(item)]);
    }
}

const bool row = compare("collection-morph", morphOnScreen, paintSameFrames, frames);

}  // namespace
