// Compares drawing a frame of 200 film cells with Qt's painter, which draws the same frame directly.
#include "benchmarks/Comparison.h"
#include "platform/CoreAnimation/CAGradientLayer.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

namespace {

// Both sides draw a white screen with 200 cells, each with a gradient, a scaled picture and two
// captions. Ours builds the views once in `Films` and then has a `ScreenPicture` update itself
// after changes; Qt's paints everything again each time. The rectangles are relative to the cell,
// and both sides use them along with `positionOf`, so the frames match.
constexpr int cells = 200, across = 20;
constexpr QSize screen(1024, 768), cell(46, 70);
constexpr QRect poster(3, 3, 40, 36), title(2, 40, 42, 14), subtitle(2, 54, 42, 14);
// Fills rows of 20 from the left. Cell 45 is in column 5 of row 2, at (259, 156). The last cell
// ends at (1019, 758), just inside the screen.
QPoint positionOf(int i) { return {4 + i % across * 51, 4 + i / across * 76}; }

// Four times as wide and high as the poster, so both sides have to scale it down. The sum of the
// coordinates sets the hue, which gives diagonal stripes.
const QImage& film() {
  static const QImage image = [] {
    QImage i(160, 144, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < i.height(); ++y)
      for (int x = 0; x < i.width(); ++x) i.setPixelColor(x, y, QColor::fromHsv((x + y) % 360, 200, 220));
    return i;
  }();
  return image;
}
// Built once, so that the painter's side doesn't pay for creating a font with each text.
const QFont& font() {
  static const QFont f = [] {
    QFont f("DejaVu Sans");
    f.setPixelSize(11);
    return f;
  }();
  return f;
}
void drawText(QPainter& p, const QRectF& frame, const QString& text) {
  p.setFont(font());
  p.setPen(Qt::white);
  p.drawText(frame, Qt::AlignLeft | Qt::AlignTop, text);
}

// A view whose own layer is the gradient, so a cell needs no extra layer for its background.
// `Films` relies on this when it casts the layer.
class FilmCell : public UIView {
  OBJECT(FilmCell, UIView)
  Class& layerClass() const override { return CAGradientLayer::theClass(); }
};
IMPLEMENT(FilmCell)

// A screen with all cells.
struct Films {
  Films() {
    root->setBackgroundColor(UIColor::whiteColor());
    auto image = make<UIImage>(imageOf(film()));
    // All cells share this array and the image.
    auto colors = arrayOf(UIColor::blueColor()->CGColor(), UIColor::blackColor()->CGColor());
    for (int i = 0; i < cells; ++i) {
      auto at = positionOf(i);
      auto view = make<FilmCell>(CGRectMake(at.x(), at.y(), cell.width(), cell.height()));
      as<CAGradientLayer>(view->layer())->setColors(colors);
      view->layer()->setCornerRadius(5);
      auto picture = make<UIImageView>(cg(QRectF(poster)));
      picture->setImage(image);
      view->addSubview(picture);
      // The title is added before the subtitle, so cell i has captions 2i and 2i + 1.
      for (auto& [frame, text] : {std::pair(title, std::string("Film ")), std::pair(subtitle, std::string("Part "))}) {
        auto caption = make<UILabel>(cg(QRectF(frame)));
        caption->setFont(UIFont::fontWithNameSize("DejaVu Sans", 11));
        caption->setTextColor(UIColor::whiteColor());
        caption->setText(text + std::to_string(i));
        view->addSubview(caption);
        captions.push_back(caption);
      }
      root->addSubview(view);
    }
  }
  // The order of these members matters: the picture takes the root's layer, so the root must exist
  // first. Both exist before the constructor's body adds the cells.
  Ref<UIView> root = make<UIView>(CGRectMake(0, 0, screen.width(), screen.height()));
  std::vector<Ref<UILabel>> captions;
  ScreenPicture picture{root->layer(), 1};
};

void drawEverything(Run& run) {
  Films films;
  for (auto _ : run) {
    // Marks all 400 captions, because otherwise texts that haven't changed could be kept from the
    // previous frame. Toggling the root afterwards leaves it visible.
    for (auto& caption : films.captions) caption->setNeedsDisplay();
    films.root->setHidden(true);
    films.root->setHidden(false);
    films.picture.update();
  }
}
void drawOneCaption(Run& run) {
  Films films;
  // Draws the full screen untimed, so that the loop measures just the change.
  films.picture.update();
  int number = 0;
  for (auto _ : run) {
    // Caption 77 is the subtitle of cell 38. The number runs through 0 to 199, so each text
    // differs from the one before and there is always something to draw.
    films.captions[77]->setText("Part " + std::to_string(++number % 200));
    films.picture.update();
  }
}
void paintDirectly(Run& run) {
  QImage pixels(screen, QImage::Format_RGB32);
  for (auto _ : run) {
    QPainter p(&pixels);
    p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    p.fillRect(pixels.rect(), Qt::white);
    for (int i = 0; i < cells; ++i) {
      // Replaces the previous cell's transform instead of adding to it, so the gradient and
      // rectangles can stay in the cell's coordinates.
      p.setTransform(QTransform::fromTranslate(positionOf(i).x(), positionOf(i).y()));
      QLinearGradient background(0, 0, 0, cell.height());
      background.setColorAt(0, Qt::blue);
      background.setColorAt(1, Qt::black);
      // Must be repeated for each cell, because `drawText` leaves a white pen that would outline
      // the next background.
      p.setPen(Qt::NoPen);
      p.setBrush(background);
      p.drawRoundedRect(QRect({}, cell), 5, 5);
      p.drawImage(poster, film());
      drawText(p, title, "Film " + QString::number(i));
      drawText(p, subtitle, "Part " + QString::number(i));
    }
  }
}

// Both rows have the same peer, which paints the full frame. The second therefore shows what one
// changed caption costs compared with painting everything again.
const bool rows[] = {compare("frame", drawEverything, paintDirectly),
                     compare("frame-one-change", drawOneCaption, paintDirectly)};

}  // namespace
