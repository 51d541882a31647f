#include <cmath>

#include "pictures/Picture.h"
#include "platform/Graphics/CGGradient.h"
#include "platform/Graphics/IconPath.h"
#include "platform/Graphics/NSString+Drawing.h"
#include "platform/Graphics/RoundRect.h"
#include "platform/Runtime/Values/Values.h"

// The application's logo, a ticket with a play symbol: 96 points wide and 64 high, with its centre at 0, 0.
static const char ticket[] =
    "M -42 -32 L 42 -32 A 42 -26 6 270 360 L 48 -8 A 48 0 8 270 90 L 48 26 A 42 26 6 0 90 "
    "L -42 32 A -42 26 6 90 180 L -48 8 A -48 0 8 90 -90 L -48 -26 A -42 -26 6 180 270 Z";
static const char perforation[] = "M 30 -27 L 30 -21 M 30 -15 L 30 -9 M 30 -3 L 30 3 M 30 9 L 30 15 M 30 21 L 30 27";
static const char play[] = "M -8 -16 L 16 0 L -8 16 Z";

static Picture applicationIcon() {
  return {"icon", {128, 128}, [](auto& context) {
            addRoundRect(context, {{}, {128, 128}}, 24);
            CGContextClip(context);
            auto night = CGGradientCreateWithColors(arrayOf(color(0x444A5C), color(raised)));
            CGContextDrawLinearGradient(context, night, {0, 0}, {0, 128}, 0);
            CGContextTranslateCTM(context, 64, 64);
            color(gold)->set();
            fillIcon(context, ticket);
            color(background)->set();
            fillIcon(context, play);
          }};
}

// ---- backgrounds of the log-in and the rentals: faint, so that texts on them stay readable

static void drawTicket(const CGContextRef& context, CGPoint middle, CGFloat width, CGFloat degrees) {
  CGFloat scale = width / 96;
  CGContextSaveGState(context);
  CGContextTranslateCTM(context, middle.x, middle.y);
  CGContextRotateCTM(context, degrees * M_PI / 180);
  CGContextScaleCTM(context, scale, scale);
  for (auto& paper : {color(background), color(gold, 0.03)}) {  // the opaque background colour hides the ticket below
    paper->setFill();
    fillIcon(context, ticket);
  }
  color(gold, 0.16)->set();
  strokeIcon(context, ticket, 1 / scale);
  strokeIcon(context, perforation, 1 / scale);
  color(gold, 0.08)->set();
  fillIcon(context, play);
  CGContextRestoreGState(context);
}
static Picture tickets(const char* name, CGFloat side) {
  return {name, {side, side}, [side](auto& context) {
            drawTicket(context, {side * 0.74, side * 0.41}, side * 0.72, -32);
            drawTicket(context, {side * 0.62, side * 0.66}, side * 0.72, -14);
          }};
}

// ---- the makers' signature, for light and for dark backgrounds

namespace {
struct SignatureStyle {
  const char* name;
  unsigned ink, paper;
};
}  // namespace
static constexpr SignatureStyle styles[] = {{"light", 0x4C566C, 0xFFFFFF}, {"dark", 0xA4A4A4, background}};

static void write(const char* words, CGFloat width, CGFloat top, const Ref<UIFont>& font, unsigned ink) {
  color(ink)->setFill();
  drawInRectWithFontLineBreakModeAlignment(words, {{0, top}, {width, font->lineHeight()}}, font, NSLineBreakByClipping,
                                           NSTextAlignmentCenter);
}
static Picture craftedBy(const SignatureStyle& style, const char* words, const char* folder) {
  return {format("quorrel-appsignature-type-%s-craftedby", style.name)->utf8(),
          {120, 18},
          [=](auto&) { write(words, 120, 0, UIFont::systemFontOfSize(13), style.ink); },
          folder};
}
static Picture plate(const SignatureStyle& style, const char* side, const char* name) {
  return {format("quorrel-appsignature-%s-%s", style.name, side)->utf8(), {132, 36}, [=](auto& context) {
            color(style.ink)->setFill();
            addRoundRect(context, {{}, {132, 36}}, 6);
            CGContextFillPath(context);
            auto font = UIFont::boldSystemFontOfSize(13);
            write(name, 132, std::round((36 - font->lineHeight()) / 2), font, style.paper);
          }};
}

std::vector<Picture> artwork() {
  std::vector<Picture> all = {applicationIcon(), tickets("ticket-bkg", 480), tickets("ticket_bg", 260)};
  for (auto& style : styles)
    all.insert(all.end(), {craftedBy(style, "crafted by", "en.lproj"), craftedBy(style, "réalisé par", "fr.lproj"),
                           plate(style, "front", "Q U O R R E L"), plate(style, "back", "B R E N V O L D")});
  return all;
}
