#include "content/pictures/Drivers.h"
#include "engine/interface/Colors.h"

using namespace engine;

namespace content::drivers {
namespace {

Paint LitPaint(Color c) { return Paint::Across(c.Lighter(.2f), c.Darker(.32f), 120, 290); }  // lit from the left

// ---- clothes

void PaintOpenCollar(Drawing& d, const Driver& driver) {
  const Color skin = driver.face.skin;
  const Path chest = Path::Polygon({{160, 306}, {240, 306}, {200, 372}});
  const Path leftHalf = Path::Polygon({{160, 302}, {136, 330}, {196, 384}, {198, 366}});
  const Path rightHalf = Path::Polygon({{240, 302}, {264, 330}, {204, 384}, {202, 366}});
  d.Fill(chest, Paint::Down(skin.Darker(.3f), skin.Darker(.1f), 306, 372));
  d.Fill(leftHalf, driver.cloth.Lighter(.28f));
  d.Fill(rightHalf, driver.cloth.Darker(.3f));
}

void PaintHood(Drawing& d, const Driver& driver) {
  const Path hood = Path::Polygon({{122, 334}, {154, 300}, {200, 356}, {246, 300}, {278, 334}, {200, 394}});
  d.Fill(hood, LitPaint(driver.cloth.Darker(.22f)));
}

void PaintRacingSuit(Drawing& d, const Driver& driver) {
  const Path collar = Path::Polygon({{150, 302}, {200, 322}, {250, 302}, {256, 336}, {200, 360}, {144, 336}});
  const Path leftStripe = Path::Polygon({{92, 342}, {116, 330}, {116, 400}, {92, 400}});
  const Path rightStripe = Path::Polygon({{284, 342}, {308, 330}, {308, 400}, {284, 400}});
  d.Fill(collar, LitPaint(driver.cloth.Darker(.3f)));
  d.Fill(leftStripe, colors::White.TimesAlpha(.8f));
  d.Fill(rightStripe, colors::White.TimesAlpha(.45f));  // in the shade
}

void PaintBody(Drawing& d, const Driver& driver) {
  const Color skin = driver.face.skin;
  const Path neck = Path::Polygon({{160, 262}, {240, 262}, {250, 326}, {200, 370}, {150, 326}});
  const Path torso = Path::Polygon({{40, 400}, {52, 360}, {104, 336}, {158, 312}, {242, 312}, {296, 336}, {348, 360}, {360, 400}});
  d.Fill(neck, Paint::Down(skin.Darker(.42f), skin.Darker(.15f), 286, 345));
  d.Fill(torso, Paint::Across(driver.cloth.Lighter(.12f), driver.cloth.Darker(.5f), 60, 370));
  switch (driver.clothes) {
    case Clothes::OpenCollar: PaintOpenCollar(d, driver); break;
    case Clothes::Hood: PaintHood(d, driver); break;
    case Clothes::RacingSuit: PaintRacingSuit(d, driver); break;
  }
  faces::PaintShadow(d, torso);
}

// ---- glasses and cap

void PaintGlasses(Drawing& d, const Driver& driver) {
  using faces::leftEyeX, faces::rightEyeX, faces::eyeY;
  constexpr float top = eyeY - 19, bottom = eyeY + 16, bridgeY = eyeY - 18;
  const Color frame = Color::Hex(0x0C0E13);
  for (float x : {leftEyeX - 1, rightEyeX + 1}) {
    const Path glass = Path::Polygon({{x - 29, top}, {x + 29, top}, {x + 22, bottom - 2}, {x - 18, bottom}});
    d.Fill(glass, Paint::Down(Color::Hex(0x47566B), Color::Hex(0x11151C), top - 1, bottom));
  }
  for (float x : {leftEyeX - 12, rightEyeX - 10}) {
    const Path reflection = Path::Polygon({{x, top + 3}, {x + 10, top + 3}, {x - 2, bottom - 5}, {x - 9, bottom - 5}});
    d.Fill(reflection, colors::White.TimesAlpha(.22f));
  }
  const float earX = 200 + driver.face.cheeks;
  const Path bridge = Path::Polygon({{128, bridgeY}, {256, bridgeY}});  // along the upper edge of both glasses
  const Path sidePiece = Path::Polygon({{252, bridgeY + 2}, {earX, eyeY - 4}});
  d.Stroke(bridge, /*thickness=*/7, frame);
  d.Stroke(sidePiece, /*thickness=*/6, frame);
}

void PaintCap(Drawing& d, Color c) {
  const Path cap = Path::Polygon({{126, 152}, {132, 108}, {160, 78}, {204, 66}, {250, 82}, {274, 118}, {276, 160}, {240, 150}});
  const Path litPanel = Path::Polygon({{160, 78}, {204, 66}, {196, 140}, {128, 142}, {132, 108}});
  const Path peak = Path::Polygon({{98, 164}, {128, 140}, {196, 134}, {252, 150}, {236, 164}, {170, 160}});
  d.Fill(cap, LitPaint(c));
  d.Fill(litPanel, c.Lighter(.3f).TimesAlpha(.45f));
  d.Fill(peak, Paint::Across(c.Lighter(.1f), c.Darker(.5f), 100, 250));
}

}  // namespace

void PaintDriver(Drawing& d, const Driver& driver) {
  constexpr Vector2 pictureCorner{40, 60};  // the upper left corner of the part that the picture shows
  const Affine bodyTransform({1, 0}, {0, 1}, -pictureCorner);
  const Affine headTransform = bodyTransform * faces::HeadTransform(driver.expression);
  const Hair& hair = driver.hair;
  const Color hairColor = driver.face.hair;

  d.transform = headTransform;
  if (hair.behindHead) faces::PaintHair(d, *hair.behindHead, hairColor.Darker(.3f));

  d.transform = bodyTransform;
  PaintBody(d, driver);

  d.transform = headTransform;
  faces::PaintFace(d, driver.face, driver.expression);
  if (driver.hasGlasses) PaintGlasses(d, driver);
  faces::PaintHair(d, hair.front, hairColor);
  if (driver.hasCap) PaintCap(d, driver.cloth.Darker(.1f));

  d.transform = {};
  faces::LightEdges(d);
  faces::PaintFrame(d, driver.background);
}

}  // namespace content::drivers
