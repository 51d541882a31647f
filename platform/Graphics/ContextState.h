// What a context keeps: its graphics states, the path in the making, and the layers that it draws on. Known to the
// sources of contexts only.
#pragma once
#include <QPainterPath>

#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIImage.h"

struct Paint {
  CGColorRef source = UIColor::blackColor()->CGColor();
  QColor color = Qt::black;

  bool isPattern() const { return source && source->pattern(); }
  QBrush brush() const;
};
struct Shadow {
  CGSize offset;
  CGFloat blur = 0;
  QColor color = Qt::transparent;
};
struct State {
  QTransform transform;  // to pixels
  Paint fill, stroke;
  double lineWidth = 1;
  Qt::PenCapStyle cap = Qt::FlatCap;
  Qt::PenJoinStyle join = Qt::SvgMiterJoin;
  double dashPhase = 0;
  std::vector<CGFloat> dashes;
  Shadow shadow;
  double alpha = 1;
  QPainter::CompositionMode mode = QPainter::CompositionMode_SourceOver;

  bool isPainterSaved = false;  // the painter was saved before this state's first clip
  int layerCount = 0;           // opened since this state began

  QPen pen() const;
};

// Pixels and their painter. Masks, shadows and transparency draw on layers of their own first.
struct Layer {
  explicit Layer(QImage pixels);  // all of a context
  explicit Layer(const QRect& area);

  QImage image, mask;
  QPoint origin;
  QPainter painter;
  bool wasPainterSaved = false;
};

struct CGContext::Canvas {
  Inside(QImage pixels, const QTransform& baseTransform);
  ~Inside() { flushLayers(); }  // masks that nobody has closed

  State& state() { return states_.back(); }
  QPainter& painter() { return layers_.back()->painter; }
  QImage& pixels() { return layers_.front()->image; }
  const QTransform& baseTransform() const { return baseTransform_; }  // to pixels, before anybody changed it

  void save();
  void restore();
  void setTransform(const QTransform& transform);
  void addClip(Passing<void(QPainter&)> clip);
  QRectF clipBounds();  // in pixels
  // The rectangle, or as much of it as shows: the painter can't count very far.
  QRectF visiblePartOf(CGRect rect);

  // The path as seen from the present space.
  QPainterPath& path();
  bool hasPath() const { return hasPath_; }
  QPainterPath takePath();

  void draw(const QRectF& bounds, Passing<void(QPainter&)> draw);  // with the shadow, if there is one

  Layer& openLayer();   // drawing goes there from now on
  void closeLayer();    // closes it and shows it below, through its mask
  void flushLayers();   // shows what was drawn through open masks so far
  QImage takePixels();  // without a copy; what is drawn afterwards goes nowhere

 private:
  void drawShadow(const QRectF& bounds, Passing<void(QPainter&)> draw);
  void applyState();

  QTransform baseTransform_, pathTransform_;
  std::vector<State> states_;
  std::vector<std::unique_ptr<Layer>> layers_;
  QPainterPath path_;
  bool hasPath_ = false;
};

// Of no context, those of one that shows nothing; with a log line.
CGContext::Canvas& canvasOf(const CGContextRef& context);
