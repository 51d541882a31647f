// The implementation of a context: the stack of its graphics states, the current path, and the layers that it draws on.
// Internal to this folder.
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
  QTransform transform;  // from the context's coordinates to pixels
  Paint fill, stroke;
  double lineWidth = 1;
  Qt::PenCapStyle cap = Qt::FlatCap;
  Qt::PenJoinStyle join = Qt::SvgMiterJoin;
  double dashPhase = 0;
  std::vector<CGFloat> dashes;
  Shadow shadow;
  double alpha = 1;
  QPainter::CompositionMode mode = QPainter::CompositionMode_SourceOver;

  bool isPainterSaved = false;  // whether the painter was saved, which happens before the first clip of this state
  int layerCount = 0;           // the number of layers that were opened in this state and are still open

  QPen pen() const;
};

// An image and its painter. Shadows, and everything that is drawn through a mask, are first drawn on a layer of their
// own.
struct Layer {
  explicit Layer(QImage pixels);  // for all pixels of a context
  explicit Layer(const QRect& area);

  QImage image, mask;
  QPoint origin;
  QPainter painter;
  bool wasPainterSaved = false;
};

struct CGContext::Canvas {
  Canvas(QImage pixels, const QTransform& baseTransform);
  ~Canvas() { flushLayers(); }  // draws what is still on open layers

  State& state() { return states_.back(); }
  QPainter& painter() { return layers_.back()->painter; }
  QImage& pixels() { return layers_.front()->image; }

  void save();
  void restore();
  void setTransform(const QTransform& transform);
  void addClip(FunctionRef<void(QPainter&)> clip);
  QRectF clipBounds();  // in pixels
  // Returns the rectangle, reduced to its visible part if it is very large: Qt's painter can't handle coordinates of
  // any size.
  QRectF visiblePartOf(CGRect rect);

  // The current path, in the coordinates of the current transform.
  QPainterPath& path();
  bool hasPath() const { return hasPath_; }
  QPainterPath takePath();

  // Calls `draw` once for the shadow, if there is one, and once for the content. `bounds` must contain the content.
  void draw(const QRectF& bounds, FunctionRef<void(QPainter&)> draw);

  Layer& openLayer();   // redirects all drawing to a new layer
  void closeLayer();    // closes the top layer and draws it, through its mask, onto the layer below
  void flushLayers();   // draws the contents of all open layers onto the layers below, but keeps them open
  QImage takePixels();  // returns the pixels without copying them; later drawing has no effect

 private:
  void drawShadow(const QRectF& bounds, FunctionRef<void(QPainter&)> draw);
  void applyStateToPainter();

  QTransform baseTransform_, pathTransform_;
  std::vector<State> states_;
  std::vector<std::unique_ptr<Layer>> layers_;
  QPainterPath path_;
  bool hasPath_ = false;
};

// Returns the implementation of a context. For a null context, it writes a log line and returns a canvas that is never
// shown.
CGContext::Canvas& canvasOf(const CGContextRef& context);
