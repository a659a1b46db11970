// Patterns along the flanks, as the words in a decal's name describe them. Lengths are in m on the flank: x runs to the nose, y
// down from the shoulder; x = 0 is the car's middle.
#include "content/PathParts.h"
#include "content/cars/DecalShapes.h"
#include "content/cars/NamedDecals.h"

namespace content::decals {

// ---- rows of squares

static float ChecksHeight(std::string_view name) {
  if (HasWord(name, "med")) return .3f;
  if (HasWord(name, "bg")) return .24f;
  return HasWord(name, "border") ? .09f : .13f;
}

void PaintChecks(DecalPainting& decal, std::string_view name, float middle) {
  const DecalFace& flank = decal.flanks[0];
  const bool hasBackground = HasWord(name, "bg");  // black squares on white
  const Color ink = hasBackground ? inkBlack : InksIn(name).at(0);
  const int rows = HasWord(name, "tworow") ? 2 : 3;
  const float height = ChecksHeight(name), rowHeight = height / float(rows);
  const float top = decal.MetersBelowShoulder(middle * decal.drawing.width) - height / 2;

  constexpr float rearEnd = -3.4f, length = 6.8f;  // reaches beyond the car's ends
  const auto addLine = [&](float y, float thickness, Color color) {
    flank.Fill(Path::Rectangle(rearEnd, y, length, thickness), color);
  };
  if (hasBackground) addLine(top - .012f, height + .024f, inkWhite);
  if (HasWord(name, "border")) {
    addLine(top - .024f, .014f, ink);
    addLine(top + height + .01f, .014f, ink);
  }

  Path squares;
  const float step = rowHeight * 2;  // stretched, as if by speed
  for (int row = 0; row < rows; ++row)
    for (int i = row % 2; float(i) * step < length; i += 2)
      squares.Append(Path::Rectangle(rearEnd + float(i) * step, top + float(row) * rowHeight, step, rowHeight));
  flank.Fill(squares, ink);
}

// ---- the fading stripe

void PaintFadingStripe(DecalPainting& decal, std::string_view name) {
  const DecalFace& flank = decal.flanks[0];
  const Color ink = InksIn(name).at(0);
  constexpr float top = .46f, bottom = 1.3f;  // reaches further down than the sill, for the picture in lists of decals
  constexpr float frontWheel = 1.2f, rearWheel = -1.25f;

  // The stripe and a thin line above it. Both reach beyond the car's nose.
  flank.Fill(Path::Rectangle(frontWheel, top, 4, bottom - top), ink);
  flank.Fill(Path::Rectangle(rearWheel, top - .05f, 7, .022f), ink);

  constexpr int bars = 16;
  constexpr float step = .15f, lean = .4f;  // lean: how far a bar's lower end lies behind its upper end
  for (int i = 0; i < bars; ++i) {
    const float x = frontWheel - step * float(i), width = step * (1 - float(i) / bars);
    flank.Fill(Path::Polygon({{x, top}, {x - width, top}, {x - width - lean, bottom}, {x - lean, bottom}}), ink);
  }
}

}  // namespace content::decals
