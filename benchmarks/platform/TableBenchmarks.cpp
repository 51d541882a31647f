// Compares tables of films with Qt's list view, whose delegate measures and draws the same rows.
#include "benchmarks/Comparison.h"
#include "benchmarks/platform/QtFilms.h"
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

using namespace films;

// ---- ours

class GradientView : public UIView {
  // Gives the view a gradient layer as its own layer, which is why makeCell() can cast layer() to
  // CAGradientLayer.
  OBJECT(GradientView, UIView)
  Class& layerClass() const override { return CAGradientLayer::theClass(); }
};
IMPLEMENT(GradientView)

class FilmSource : public NSObject, public UITableViewDataSource, public UITableViewDelegate {
  OBJECT(FilmSource, NSObject)
  Kind kind = Kind::Story;
  // Kept apart from the number of texts, because edit() changes it without touching `texts`.
  int64_t rows = 0;
  std::vector<String> texts;
  Ref<UIFont> labelFont = UIFont::fontWithNameSize("DejaVu Sans", 14);
  Ref<UIImage> image = make<UIImage>(imageOf(picture()));

  // Appends to `texts`, so it is meant to be called once per source. The strings are converted
  // here, before the measured loops begin.
  void fill(Kind newKind, int64_t count) {
    kind = newKind;
    rows = count;
    for (int64_t i = 0; i < count; ++i) texts.push_back(stories()[size_t(i) % stories().size()]);
  }
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t) override { return rows; }
  CGFloat tableViewHeightForRowAtIndexPath(TableView, const IndexPath& path) override {
    if (kind != Kind::Story) return filmHeight;
    CGSize available{phone.width() - 2.0 * margin, 1e6};
    // The same limits as in the Qt delegate: 300 wide and practically unlimited in height. The row
    // indexes `texts` directly, since Story lists are never edited and have one text per row.
    return sizeWithFontConstrainedToSizeLineBreakMode(texts[size_t(path->row())], labelFont, available,
                                                      NSLineBreakByWordWrapping)
               .height +
           2 * margin;
  }
  Ref<UILabel> labelIn(const Ref<UITableViewCell>& cell, CGRect frame, int64_t tag) {
    auto label = make<UILabel>(frame);
    label->setFont(labelFont);
    label->setTag(tag);
    // Zero means any number of lines. The label isn't opaque, so the gradient behind it stays
    // visible.
    label->setNumberOfLines(0);
    label->setOpaque(false);
    cell->contentView()->addSubview(label);
    return label;
  }
  // Sets up what stays the same when a cell is reused: the gradient, the picture and the second
  // text. The identifier must equal the one used for dequeuing, or no cell would be found again.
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
      // The frame stays empty here, because it depends on the height of the row that the cell is
      // used for.
      labelIn(cell, {}, 1);
    }
    return cell;
  }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override {
    auto cell = table->dequeueReusableCellWithIdentifier("film");
    if (!cell) cell = makeCell();
    auto label = as<UILabel>(cell->viewWithTag(1));
    // After an insertion there are 1,001 rows for 1,000 texts, so row 1000 shows text 0 again.
    label->setText(texts[size_t(path->row()) % texts.size()]);
    // A reused cell may come from a row of another height, so the frame is set each time. A row of
    // 320 by 60 gives a label of 300 by 40. Only the row's size is used, as the label's position
    // is relative to its cell.
    if (kind != Kind::Film) label->setFrame(CGRectInset({{}, table->rectForRowAtIndexPath(path).size}, margin, margin));
    return cell;
  }
};
IMPLEMENT(FilmSource)

struct ListScreen {
  explicit ListScreen(const Ref<FilmSource>& films) {
    table->setDelegate(Ref<UIScrollViewDelegate>(films.get()));
    table->setDataSource(Ref<UITableViewDataSource>(films.get()));
    window->addSubview(table);
    window->setHidden(false);
    picture.update();
  }
  // The order of these members matters: the table takes its size from the window, and the picture
  // is made from the window's layer.
  Ref<UIWindow> window = make<UIWindow>(CGRectMake(0, 0, phone.width(), phone.height()));
  Ref<UITableView> table = make<UITableView>(window->bounds(), UITableViewStylePlain);
  ScreenPicture picture{window->layer(), 1};
};

void first(Run& run) {
  auto films = make<FilmSource>();
  films->fill(Kind::Story, 10000);
  // The source is filled outside the loop. Each round creates the window and the table, draws them
  // once and destroys them, as firstOfQt() does with its List.
  for (auto _ : run) ListScreen screen(films);
}
void scroll(Run& run) {
  auto films = make<FilmSource>();
  films->fill(Kind::Film, 1000);
  ListScreen screen(films);
  for (auto _ : run)
    for (int i = 0; i < frames; ++i) {
      screen.table->setContentOffset({0, CGFloat(i * filmHeight)});
      screen.picture.update();
    }
}
void edit(Run& run) {
  auto films = make<FilmSource>();
  films->fill(Kind::Plain, 1000);
  ListScreen screen(films);
  for (auto _ : run)
    for (int i = 0; i < edits; ++i) {
      auto path = make<NSArray>(std::vector<Object>{NSIndexPath::indexPathForRowInSection(i % 2 ? 3 : 700, 0)});
      // The count must change before the table is told, because the table asks its source for the
      // number of rows and expects it to include the edit.
      films->rows += i % 2 ? -1 : 1;
      i % 2 ? screen.table->deleteRowsAtIndexPathsWithRowAnimation(path, UITableViewRowAnimationNone)
            : screen.table->insertRowsAtIndexPathsWithRowAnimation(path, UITableViewRowAnimationNone);
      // Does the postponed layout without updating the picture, to match layOut() on the Qt side.
      screen.window->layoutIfNeeded();
    }
}

// Initialising this array calls compare() for each pair, so nothing else has to name these
// functions. Where a last argument is given, it is the number of steps in one round.
const bool rows[] = {compare("table-first", first, firstOfQt), compare("table-scroll", scroll, scrollOfQt, frames),
                     compare("table-edit", edit, editOfQt, edits)};

}  // namespace
