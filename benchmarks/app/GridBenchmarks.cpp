// Compares turning 100 pages of twelve films on a tablet, in ten frames each, with a painter that only draws the same
// frames.
#include <QPainter>
#include <cmath>

#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDDocument.h"
#include "benchmarks/Comparison.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/Qt.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"

namespace {

constexpr int columns = 4, rows = 3, perPage = columns * rows, pages = 100, steps = 10;
constexpr QSize tablet(1024, 768), cell(tablet.width() / columns, tablet.height() / rows);
constexpr QRect still(14, 14, 208, 116), caption(14, 138, 208, 20), director(14, 160, 208, 18);

const std::vector<QImage>& stills() {
  static const std::vector<QImage> all = [] {
    std::vector<QImage> images;
    for (int i = 0; i < 60; ++i) {
      images.emplace_back(still.size(), QImage::Format_RGB32);
      images.back().fill(QColor::fromHsv(i * 7 % 360, 150, 200));
      QPainter(&images.back()).fillRect(40, 40, 60, 60, Qt::white);
    }
    return images;
  }();
  return all;
}
std::string titleOf(int film) { return "Film " + std::to_string(film); }
std::string directorOf(int film) { return "Director " + std::to_string(film); }

// ---- ours

class BenchGrid : public QVDGridTableViewController {
  OBJECT(BenchGrid, QVDGridTableViewController)
  BenchGrid() {
    for (auto& image : stills()) images.push_back(make<UIImage>(imageOf(image)));
    film->setViewCreationBlock([] { return newFilm(); });
    film->setViewSetupBlock([this](auto& view, auto& record, auto&) {
      auto number = as<NSNumber>(record)->intValue();
      as<UIImageView>(view->viewWithTag(1))->setImage(images[size_t(number) % images.size()]);
      as<UILabel>(view->viewWithTag(2))->setText(titleOf(number));
      as<UILabel>(view->viewWithTag(3))->setText(directorOf(number));
    });
  }
  static Ref<UIView> newFilm() {
    auto view = make<UIView>(CGRectMake(0, 0, cell.width(), cell.height()));
    auto add = [&](const Ref<UIView>& part, int64_t tag) {
      part->setTag(tag);
      view->addSubview(part);
    };
    add(make<UIImageView>(cg(QRectF(still))), 1);
    for (auto& [frame, size, tag] : {std::tuple(caption, 15, 2), std::tuple(director, 13, 3)}) {
      auto label = make<UILabel>(cg(QRectF(frame)));
      label->setFont(UIFont::fontWithNameSize("DejaVu Sans", size));
      label->setTextColor(UIColor::whiteColor());
      add(label, tag);
    }
    return view;
  }
  void setupGrid() override {
    setGridSize({columns, rows});
    setFeedSourceCreationBlock([] { return feedSourceWithDocumentForKey(QVDDocument::sharedDocument(), "bench"); });
  }
  Ref<QVDViewTemplate> viewTemplateFor(const Object&) override { return film; }

  std::vector<Ref<UIImage>> images;
  Ref<QVDViewTemplate> film = make<QVDViewTemplate>();
};
IMPLEMENT(BenchGrid)

void turnPages(Run& run) {
  auto document = QVDDocument::sharedDocument();
  document->retainObjectsForKey("bench");
  std::vector<Object> films;
  for (int i = 0; i < (pages + 1) * perPage; ++i) films.push_back(box(i));
  document->addObjectsForKey(make<NSArray>(std::move(films)), "bench");

  auto window = make<UIWindow>(CGRectMake(0, 0, tablet.width(), tablet.height()));
  auto grid = make<BenchGrid>();
  window->setRootViewController(grid);
  window->setHidden(false);
  ScreenPicture shown(window->layer(), 1);
  shown.update();
  NSRunLoop::mainRunLoop()->runFor(0.5);  // until the first films have faded in
  for (auto _ : run)
    for (int frame = 0; frame < pages * steps; ++frame) {
      grid->tableView()->setContentOffset({0, std::round(CGFloat(frame) * tablet.width() / steps)});
      shown.update();
    }
  window->setRootViewController(nullptr);
  document->releaseObjectsForKey("bench");
}

// ---- the peer

void paintPages(Run& run) {
  QImage pixels(tablet, QImage::Format_RGB32);
  QFont large("DejaVu Sans"), small("DejaVu Sans");
  large.setPixelSize(15);
  small.setPixelSize(13);
  auto write = [](QPainter& painter, const QFont& font, const QRect& frame, const std::string& text) {
    painter.setFont(font);
    painter.drawText(frame, Qt::AlignLeft | Qt::AlignVCenter, QString::fromStdString(text));
  };
  for (auto _ : run)
    for (int frame = 0; frame < pages * steps; ++frame) {
      QPainter painter(&pixels);
      painter.fillRect(pixels.rect(), Qt::black);
      painter.setPen(Qt::white);
      int offset = int(std::round(double(frame) * tablet.width() / steps));
      for (int column = offset / cell.width(); column * cell.width() < offset + tablet.width(); ++column)
        for (int row = 0; row < rows; ++row) {
          int film = column / columns * perPage + row * columns + column % columns;
          painter.setTransform(QTransform::fromTranslate(column * cell.width() - offset, row * cell.height()));
          painter.drawImage(still, stills()[size_t(film) % stills().size()]);
          write(painter, large, caption, titleOf(film));
          write(painter, small, director, directorOf(film));
        }
    }
}

const bool row = compare("grid-turn", turnPages, paintPages, pages* steps);

}  // namespace
