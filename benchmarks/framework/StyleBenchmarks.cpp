// Compares applying a style sheet to 1,000 views of ten classes with Qt's style sheets on as many widgets. The sheets
// set corners, gradients, borders and fonts.
#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <QTextEdit>
#include <QToolButton>

#include "benchmarks/Comparison.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Controls/UIPageControl.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Controls/UISlider.h"
#include "platform/UIKit/Controls/UISwitch.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

namespace {

// Both sides fill a root with 1,000 children, ten kinds in turn, and time how long a sheet with
// one rule per kind takes to reach them. The "style" row also counts getting the sheet in: our
// side loads the file, Qt's gets the text through `setStyleSheet`. The "style-again" row does that
// once before the loop and times fresh children alone. Children are built and destroyed while the
// timer is paused, so each pause needs its resume before the iteration ends.
constexpr int views = 1000;

// ---- ours

const char* classes[] = {"UILabel",  "UIButton",      "UITextField",        "UITextView",   "UISwitch",
                         "UISlider", "UIPageControl", "UISegmentedControl", "UIPickerView", "UIActivityIndicatorView"};

// Builds one entry per class and returns the path of the written file. The index supplies the last
// digit of each colour, so it must stay below ten: index 2 gives "0x1B1D22", "0x101112",
// "0xFFCC62" and a corner size of 6. The first three classes also get a font.
String sheet() {
  std::string text = "{";
  for (int i = 0; i < 10; ++i) {
    bool hasFont = i < 3;
    text += format(R"("%s" : { "backgroundGradientColors" : ["0x1B1D2%d", "0x10111%d"],
                     "cornerStyle" : "QWViewCornerStyleRounded", "cornerSize" : %d,
                     "borderStyle" : "QWViewBorderStyleAll", "borderColor" : "0xFFCC6%d", "borderWidth" : 1 %s },)",
                   classes[i], i, i, 4 + i, i, hasFont ? R"(, "fontName" : "DejaVuSans", "fontSize" : 13)" : "")
                ->utf8();
  }
  auto path = NSTemporaryDirectory()->stringByAppendingPathComponent("bench.style");
  // Each class entry ends with a comma, so a last entry without one is needed to close the object.
  // "Root" stands beside the class entries, not around them, and `load` returns it as the place
  // where styling starts.
  make<NSData>(text + R"("Root" : {} })")->writeToFileAtomically(path);
  return path;
}

struct Screen {
  Screen() {
    // The remainder picks the class, so each of the ten gets 100 views. They are created by name,
    // and the cast requires each to be a view.
    for (int i = 0; i < views; ++i) root->addSubview(as<UIView>(Class::named(classes[i % 10])->create()));
  }
  // A new set is passed for each call, so nothing that one pass puts into it reaches the next.
  void style(const MutableDictionary& from) const {
    applyStyleToViewAppliedStackDelegate(root->isa(), from, root, make<NSMutableSet>(), nullptr);
  }
  Ref<UIView> root = make<UIView>(CGRect{{0, 0}, {1024, 768}});
};
// The file is written at the first call and its path kept; later calls, also with other managers,
// read the same file.
MutableDictionary load(QWStyleManager& manager) {
  static const String path = sheet();
  manager.loadContentOfFile(path);
  return as<NSMutableDictionary>(manager.dictionaryForKey("Root"));
}

void styleOurs(Run& run) {
  for (auto _ : run) {
    run.PauseTiming();
    Screen screen;
    auto manager = make<QWStyleManager>();
    run.ResumeTiming();
    screen.style(load(*manager));
    run.PauseTiming();
    // The screen's own destructor runs after timing has resumed. Dropping the root here keeps the
    // release of the views out of the measured time.
    screen.root = nullptr;
    run.ResumeTiming();
  }
}
void styleOursAgain(Run& run) {
  auto manager = make<QWStyleManager>();
  auto root = load(*manager);
  // Styles one throwaway screen, so that work done just for the first use of the loaded sheet
  // isn't measured.
  Screen().style(root);
  for (auto _ : run) {
    run.PauseTiming();
    Screen screen;
    run.ResumeTiming();
    screen.style(root);
    run.PauseTiming();
    screen.root = nullptr;
    run.ResumeTiming();
  }
}

// ---- Qt's

QString qtSheet() {
  // The order must match the cases of `widget`, because both use the same index from 0 to 9. A
  // type selector in Qt matches the class name.
  const char* names[] = {"QLabel",  "QPushButton",  "QLineEdit",   "QTextEdit", "QCheckBox",
                         "QSlider", "QRadioButton", "QToolButton", "QGroupBox", "QProgressBar"};
  QString text;
  // Each `arg` replaces every occurrence of the lowest marker left, so one argument fills all
  // three colours. Index 2 gives #1B1D22, #101112, #FFCC62 and a radius of 6px, as in our sheet.
  for (int i = 0; i < 10; ++i)
    text += QString(
                "%1 { background: qlineargradient(x1:0, y1:0, x2:0, y2:1, stop:0 #1B1D2%2, stop:1 #10111%2);"
                "border: 1px solid #FFCC6%2; border-radius: %3px; %4 }\n")
                .arg(names[i])
                .arg(i)
                .arg(4 + i)
                .arg(i < 3 ? "font-family: 'DejaVu Sans'; font-size: 13px;" : "");
  return text;
}
// The parent owns the new widget. Kinds above 8 fall to the progress bar.
QWidget* widget(int kind, QWidget* parent) {
  switch (kind) {
    case 0: return new QLabel(parent);
    case 1: return new QPushButton(parent);
    case 2: return new QLineEdit(parent);
    case 3: return new QTextEdit(parent);
    case 4: return new QCheckBox(parent);
    case 5: return new QSlider(parent);
    case 6: return new QRadioButton(parent);
    case 7: return new QToolButton(parent);
    case 8: return new QGroupBox(parent);
    default: return new QProgressBar(parent);
  }
}
std::vector<QWidget*> fill(QWidget& root) {
  std::vector<QWidget*> all;
  for (int i = 0; i < views; ++i) all.push_back(widget(i % 10, &root));
  return all;
}

void styleQt(Run& run) {
  static const QString text = qtSheet();
  for (auto _ : run) {
    run.PauseTiming();
    auto root = std::make_unique<QWidget>();
    auto all = fill(*root);
    run.ResumeTiming();
    root->setStyleSheet(text);
    // Qt puts off styling a widget until it is shown, and these never are. Without this call the
    // rules wouldn't be applied within the measured time.
    for (auto w : all) w->ensurePolished();
    run.PauseTiming();
    root.reset();
    run.ResumeTiming();
  }
}
void styleQtAgain(Run& run) {
  QWidget root;
  root.setStyleSheet(qtSheet());
  for (auto w : fill(root)) w->ensurePolished();
  for (auto _ : run) {
    run.PauseTiming();
    auto all = fill(root);
    run.ResumeTiming();
    for (auto w : all) w->ensurePolished();
    run.PauseTiming();
    // The root outlives the iterations here, so its new children are deleted one by one. Each
    // removes itself from the root.
    for (auto w : all) delete w;
    run.ResumeTiming();
  }
}

// `compare` returns true, so the second row is registered too. Times are divided by the number of
// views.
const bool rows =
    compare("style", styleOurs, styleQt, views) && compare("style-again", styleOursAgain, styleQtAgain, views);

}  // namespace
