// Compares arranging 1,000 labels and images in 200 nested boxes with Qt's own layouts.
#include <QBoxLayout>
#include <QLabel>

#include "benchmarks/Comparison.h"
#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/QWLayoutFlexibleSpace.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"

namespace {

constexpr int cards = 66, distance = 8, height = 30000;
const std::string story =
    "A lighthouse keeper finds a film that nobody has made yet, and shows it to the only guest of the winter.";
const QImage& poster() {
  static const QImage image = [] {
    QImage i(60, 80, QImage::Format_ARGB32_Premultiplied);
    i.fill(Qt::darkBlue);
    return i;
  }();
  return image;
}

// Fills a column with cards. Each has a poster, and beside it some lines of text above a row of short texts.
template <class Maker>
void fill(Maker& make, typename Maker::Box column) {
  for (int i = 0; i < cards; ++i) {
    auto number = std::to_string(i);
    auto card = make.box(column, false);
    make.image(card);
    auto texts = make.box(card, true);
    for (int line = 0; line < 6; ++line) make.text(texts, "Line " + number + " of a film", false);
    for (int part = 0; part < 2; ++part) make.text(texts, story, true);
    auto row = make.box(texts, false);
    for (auto word : {"2015", "drama", "rent"}) make.text(row, word + number, false);
    make.space(row);
    for (auto word : {"fr", "en"}) make.text(row, word + number, false);
    make.image(row);
  }
}

// ---- ours

struct Ours {
  using Box = QWLayoutBoxProtocol*;
  Ours() {
    auto column = make<QWVerticalBoxLayout>();
    layoutBox(view).addLayoutBox(column);
    fill(*this, column.get());
    view->layoutIfNeeded();
  }
  template <class T>
  Ref<T> add(Box in, const Ref<T>& node) {
    auto box = layoutBoxOf(node);
    if (!node->isa().isKindOf(QWLayoutFlexibleSpace::theClass())) box->setMargins({distance, distance, 0, 0});
    in->addLayoutBox(node);
    return node;
  }
  Box box(Box in, bool isVertical) {
    if (isVertical) return add(in, make<QWVerticalBoxLayout>()).get();
    return add(in, make<QWHorizontalBoxLayout>()).get();
  }
  void image(Box in) { add(in, make<UIImageView>(make<UIImage>(imageOf(poster())))); }
  void space(Box in) { add(in, make<QWLayoutFlexibleSpace>()); }
  void text(Box in, const std::string& text, bool wraps) {
    auto label = make<UILabel>();
    label->setFont(font);
    label->setNumberOfLines(wraps ? 0 : 1);
    label->setText(text);
    labels.push_back(add(in, label));
  }
  void layout(int width) {
    view->setFrame(CGRectMake(0, 0, width, height));
    view->layoutIfNeeded();
  }

  Ref<UIFont> font = UIFont::fontWithNameSize("DejaVu Sans", 12);
  Ref<UIView> view = [] {
    auto view = make<UIView>(CGRectMake(0, 0, 768, height));
    layoutBox(view).setSizeToFitLayoutBoxes(false);
    return view;
  }();
  std::vector<Ref<UILabel>> labels;
};

// ---- Qt's

struct Peer {
  using Box = QBoxLayout*;
  Peer() {
    QFont font("DejaVu Sans");
    font.setPixelSize(12);
    view.setFont(font);
    view.resize(768, height);
    auto column = new QVBoxLayout(&view);
    fill(*this, column);
    column->activate();
  }
  Box box(Box in, bool isVertical) {
    Box box = isVertical ? static_cast<Box>(new QVBoxLayout) : new QHBoxLayout;
    box->setContentsMargins(distance, distance, 0, 0);
    box->setSpacing(distance);
    in->addLayout(box);
    return box;
  }
  void image(Box in) {
    auto label = new QLabel;
    label->setPixmap(QPixmap::fromImage(poster()));
    in->addWidget(label);
  }
  void space(Box in) { in->addStretch(); }
  void text(Box in, const std::string& text, bool wraps) {
    labels.push_back(new QLabel(QString::fromStdString(text)));
    labels.back()->setWordWrap(wraps);
    in->addWidget(labels.back());
  }
  void layout(int width) {
    view.resize(width, height);
    view.layout()->invalidate();
    view.layout()->activate();
  }

  QWidget view;
  std::vector<QLabel*> labels;
};

// Each pass has another width, as if the device had been turned.
template <class Implementation>
void resize(Run& run) {
  Implementation implementation;
  int i = 0;
  for (auto _ : run) implementation.layout(600 + i++ * 37 % 400);
}
const bool layoutRow = compare("layout", resize<Ours>, resize<Peer>);

const char* const titles[] = {"A short title", "A title that is somewhat longer than the one before"};
void changeOurs(Run& run) {
  Ours ours;
  int i = 0;
  for (auto _ : run) {
    ours.labels[500]->setText(titles[++i % 2]);
    ours.view->layoutIfNeeded();
  }
}
void changePeer(Run& run) {
  Peer peer;
  int i = 0;
  for (auto _ : run) {
    peer.labels[500]->setText(titles[++i % 2]);
    peer.view.layout()->activate();
  }
}
const bool changeRow = compare("layout-one-change", changeOurs, changePeer);

}  // namespace
