#include "content/pictures/Faces.h"
#include <algorithm>
#include <cmath>
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::faces {
namespace {

using Corners = std::initializer_list<Vector2>;

// One face, painted from the skin outwards.
class Painter {
 public:
  Painter(Drawing& d, const Features& f, const Look& l) : d(d), f(f), l(l) {}
  void Paint() {
    Ears();
    Skin();
    if (f.age > 0) Lines();
    Nose();
    Beard();
    Mouth();
    Eye(162, 1);
    Eye(222, -1);
  }

 private:
  void Plane(Corners corners, const engine::Paint& paint, float blur = 0) { d.Fill(Path::Of(corners), paint, blur); }

  void Ears() {
    for (float side : {-1.f, 1.f}) {
      const float x = 200 + side * (f.cheeks + 2);
      d.Fill(Path::Ellipse(x, 206, 10, 19), side < 0 ? f.skin : f.skin.Darker(.3f));
      d.Fill(Path::Ellipse(x + side, 207, 4.5f, 11), f.skin.Darker(.45f).Alpha(.6f));
    }
  }

  void Skin() {
    const float jaw = 200 - f.jaw, right = 200 + f.jaw;
    const Path face = Path()
                          .Move(200 - f.temples, 150)
                          .Line(200 - f.temples + 12, 122)
                          .Line(172, 106)
                          .Line(228, 106)
                          .Line(200 + f.temples - 12, 122)
                          .Line(200 + f.temples, 150)
                          .Line(200 + f.cheeks, 214)
                          .Line(right, f.low - 34)
                          .Line(200 + f.chin, f.low)
                          .Line(200 - f.chin, f.low)
                          .Line(jaw, f.low - 34)
                          .Line(200 - f.cheeks, 214);
    d.Fill(face, engine::Paint::Across(f.skin.Lighter(.17f), f.skin.Darker(.05f), 136, 256));
    d.Inside(face);
    Plane({{148, 126}, {214, 120}, {204, 166}, {150, 170}}, f.skin.Lighter(.3f).Alpha(.45f), 10);  // the forehead
    Plane({{243, 96}, {290, 96}, {290, 330}, {206, 330}, {218, 284}, {244, 240}, {235, 196}, {249, 160}},
        f.skin.Darker(.32f).Alpha(.8f));
    Plane({{200 - f.cheeks, 216}, {164, 228}, {177, 264}, {jaw, f.low - 34}}, f.skin.Darker(.16f).Alpha(.6f));  // the hollow below
    Plane({{146, 212}, {180, 219}, {172, 231}, {150, 226}}, f.skin.Lighter(.35f).Alpha(.55f), 6);               // the cheekbone
    Plane({{186, f.low - 20}, {208, f.low - 20}, {204, f.low - 3}, {188, f.low - 3}}, f.skin.Lighter(.22f).Alpha(.5f), 4);
    for (float x : {162.f, 222.f}) d.Fill(Path::Ellipse(x, 193, 26, 14), f.skin.Darker(.45f).Alpha(.4f), 9);  // sockets
    d.Inside({});
  }

  void Lines() {
    const Colour line = f.skin.Darker(.5f).Alpha(f.age * .55f);
    const auto draw = [&](Vector2 from, Vector2 bend, Vector2 to) {
      d.Stroke(Path().Move(from.x, from.y).Curve(bend.x, bend.y, to.x, to.y), 2.4f, line, 0, false);
    };
    for (float y : {144.f, 157.f}) draw({168, y + 1}, {200, y - 6}, {234, y});
    for (float x : {162.f, 222.f}) draw({x - 13, 214}, {x, 222}, {x + 13, 213});
    for (float side : {-1.f, 1.f})
      for (float y : {193.f, 206.f}) draw({192 + side * 52, 200}, {192 + side * 56, y + 2}, {192 + side * 61, y});
  }

  void Nose() {
    const float w = f.nose;
    Plane({{192, 182}, {201, 188}, {200, 214}, {206 + w * .2f, 232}, {193, 237}}, f.skin.Darker(.36f).Alpha(.75f));
    Plane({{192, 182}, {193, 237}, {193 - w, 231}, {187, 213}}, f.skin.Lighter(.3f));
    Plane({{193 - w, 231}, {193, 236}, {206 + w * .2f, 231}, {200, 241}, {186, 241}}, f.skin.Darker(.5f).Alpha(.8f));
  }

  void Beard() {
    const float jaw = f.jaw + 8, low = f.low;
    if (f.stubble > 0)
      Plane({{200 - f.cheeks, 222}, {172, 244}, {193, 240}, {226, 244}, {200 + f.cheeks, 222}, {200 + jaw - 6, low - 34},
                {200 + f.chin, low}, {200 - f.chin, low}, {200 - jaw + 6, low - 34}},
          f.hair.Alpha(f.stubble));
    if (f.beard < 0) return;
    PaintHair(d,
        Path::Of({{200 - f.cheeks - 2, 208}, {163, 240}, {180, 239}, {194, 243}, {210, 239}, {229, 240}, {200 + f.cheeks + 2, 208},
            {200 + jaw, low - 30}, {200 + f.chin + 4, low + f.beard}, {200 - f.chin - 4, low + f.beard}, {200 - jaw, low - 30}}),
        f.hair, {196, 190});
  }

  void Mouth() {
    const float wide = l.smile * .4f - l.open * .3f;
    const Vector2 left{170 - wide, 258 - l.smile * .8f}, right{219 + wide, 258 - l.smile * .6f + l.slant};
    const float upper = 258 + l.smile * .25f - l.open * .35f, lower = 262 + l.smile * .5f + l.open * 1.5f;  // control points
    const float foot = (left.y + lower) / 2 + 3;                                                            // below the lower lip
    const Colour lips = f.skin.Mix(Colour::Hex(0x9A2A2E), f.isFine ? .62f : .28f).Darker(f.isFine ? .04f : .12f),
                 line = lips.Darker(.62f);
    const float full = f.isFine ? 6.5f : 3.5f;
    if (f.beard < 0 && std::abs(l.smile) > 4) {  // the folds beside the mouth
      const float depth = std::min(std::abs(l.smile) / 14, 1.f) * .55f;
      d.Stroke(Path().Move(177 - f.nose * .3f, 240).Curve(left.x - 9, 246, left.x - 7, left.y + 4), 3,
          f.skin.Darker(.4f).Alpha(depth), 0, false);
      d.Stroke(Path().Move(211 + f.nose * .2f, 240).Curve(right.x + 7, 246, right.x + 5, right.y + 4), 3,
          f.skin.Darker(.55f).Alpha(depth), 0, false);
    }
    if (f.beard < 0)
      Plane({{182, foot + 7}, {206, foot + 7}, {202, foot + 12}, {186, foot + 12}}, f.skin.Darker(.4f).Alpha(.5f), 2);
    d.Fill(Path()
               .Move(left.x + 1, left.y)
               .Curve(186, upper - full * 1.5f, 194, upper - full * .6f + 1)
               .Curve(202, upper - full * 1.5f, right.x - 1, right.y)
               .Curve(195, lower + full * 2.6f, left.x + 1, left.y),
        engine::Paint::Down(lips.Darker(.14f), lips.Lighter(.12f), upper - full, lower + full));
    if (l.open < 2) {
      d.Stroke(Path().Move(left.x, left.y).Curve(194, (upper + lower) / 2 + 2, right.x, right.y), f.isFine ? 3.2f : 4.5f, line, 0,
          false);
      return;
    }
    const Path inside =
        Path().Move(left.x + 3, left.y).Curve(194, upper, right.x - 3, right.y).Curve(195, lower, left.x + 3, left.y);
    d.Fill(inside, Colour::Hex(0x33100F));
    d.Inside(inside);
    d.Fill(Path::Ellipse(196, (left.y + lower) / 2 + 5, 17, 7), Colour::Hex(0xB2504C));
    Plane({{150, 230}, {240, 230}, {240, (right.y + upper) / 2 + std::min(3 + l.open * .25f, 6.f)},
              {150, (left.y + upper) / 2 + std::min(3 + l.open * .25f, 6.f)}},
        Colour::Hex(0xF4F1EC));
    d.Inside({});
  }

  void Eye(float x, float inner) {  // inner: 1 if the nose is to the right of this eye, -1 if to the left
    const float top = 200 - 12 * l.lids, low = 208 - 5 * l.cheeks, half = 17;
    const Colour lash = Colour::Hex(0x1C1411);
    if (l.lids < .2f) {
      Plane({{x - half, 199}, {x - 8, 191}, {x + 8, 191}, {x + half, 199}, {x + 6, 206}, {x - 7, 206}}, f.skin.Lighter(.04f));
      d.Stroke(Path().Move(x - half - 1, 200).Curve(x, 211, x + half + 1, 200), f.isFine ? 5.f : 4, lash, 0, false);
    } else {
      const Path eye =
          Path().Move(x - half, 201).Line(x - 8, top).Line(x + 8, top).Line(x + half, 200).Line(x + 7, low).Line(x - 9, low);
      const Vector2 at = Vector2(x, 199) + l.gaze;
      d.Fill(eye, Colour::Hex(0xF4F1EC));
      d.Inside(eye);
      d.Fill(Path::Circle(at.x, at.y, 8.8f), engine::Paint::Down(f.eyes.Darker(.4f), f.eyes.Lighter(.2f), at.y - 9, at.y + 9));
      d.Fill(Path::Circle(at.x, at.y, 4.2f), Colour::Hex(0x0E0C0B));
      Plane({{x - 20, top - 8}, {x + 20, top - 8}, {x + 20, top + 4}, {x - 20, top + 4}}, Colour{0, 0, 0, .3f},
          3);  // the lid's shadow
      d.Fill(Path::Circle(at.x - 3.2f, at.y - 3.4f, 2.5f), Colour{});
      d.Inside({});
      d.Stroke(Path().Move(x - half - 2, 202).Line(x - 8, top).Line(x + 8, top).Line(x + half + 2, 200), f.isFine ? 5.5f : 4.2f,
          lash, 0, false);
      if (f.isFine) d.Stroke(Path().Move(x - inner * (half - 1), 200).Line(x - inner * (half + 6), 195), 3.4f, lash, 0, false);
      d.Stroke(Path().Move(x - 9, low + 1).Line(x + 7, low + 1), 2, f.skin.Darker(.5f).Alpha(.6f), 0, false);
    }
    const float up = (x < 200 ? l.raised : -l.raised * .25f) + std::max(l.lids - 1, 0.f) * 14, thickness = f.isFine ? 6.f : 10;
    const float in = x + inner * 19, out = x - inner * 22, inY = 178 + l.inner - up, outY = 178 + l.outer - up;
    const float ridge = std::min(inY, outY) * .6f + std::max(inY, outY) * .4f - 4;
    Plane({{in, inY - thickness * .5f}, {x - inner * 8, ridge - thickness * .5f}, {out, outY},
              {x - inner * 8, ridge + thickness * .4f}, {in, inY + thickness * .5f}},
        f.hair.Shade(.45f));
  }

  Drawing& d;
  const Features& f;
  const Look& l;
};

}  // namespace

Look LookOf(std::string_view mood) {
  static constexpr std::pair<std::string_view, Look> looks[] = {
      {"Glad", {.inner = -3, .outer = 1, .lids = .9f, .cheeks = .8f, .smile = 11, .open = 5, .turn = -3}},
      {"Sly", {.inner = 3, .raised = 8, .lids = .78f, .cheeks = .5f, .smile = 7, .slant = 5, .turn = -4, .gaze = {-4, -1}}},
      {"Grave", {.inner = 9, .outer = -3, .lids = .72f, .cheeks = .3f, .smile = -5, .turn = 2}},
      {"Startled", {.inner = -7, .outer = -4, .lids = 1.3f, .smile = -3, .open = 13, .turn = -1}},
      {"Asking", {.inner = 4, .outer = 0, .raised = 11, .lids = .9f, .smile = 3, .turn = -6, .gaze = {-3, -3}}},
      {"Sorry", {.inner = -8, .outer = 5, .lids = .75f, .smile = -6, .turn = 5, .gaze = {-1, 1.5f}}},
  };
  Look look{.smile = 1};
  for (auto& [name, of] : looks)
    if (mood.starts_with(name)) look = of;
  if (mood.ends_with("_Blinks")) look.lids = 0;
  if (mood.ends_with("_Talks")) {
    look.open += look.open > 8 ? -7.f : 8.f;
    look.inner -= 2;
  }
  return look;
}

Affine PlaceOfHead(const Look& look, float large) {
  constexpr Vector2 neck{200, 304};
  const float angle = glm::radians(look.turn), x = std::cos(angle) * large, y = std::sin(angle) * large;
  Affine place({x, y}, {-y, x}, {0, 0});
  place.origin = neck - place(neck);
  return place;
}

void PaintFace(Drawing& d, const Features& face, const Look& look) { Painter(d, face, look).Paint(); }

void PaintShadow(Drawing& d, const Path& torso) {
  d.Inside(torso);
  d.Fill(Path::Of({{146, 306}, {262, 306}, {272, 336}, {228, 384}, {176, 350}}), Colour::Hex(0x0A0E1A, .4f), 5);
  d.Inside({});
}

void PaintHair(Drawing& d, const Path& shape, Colour hair, Vector2 parting) {
  d.Fill(shape, Paint::Across(hair.Lighter(.18f), hair.Darker(.32f), 110, 300));
  d.Inside(shape);
  constexpr int strands = 22;
  constexpr float length = 400, width = glm::two_pi<float>() / strands;
  const auto end = [&](float angle) { return parting + length * Vector2(std::cos(angle), std::sin(angle)); };
  for (int i = 0; i < strands; ++i) {
    const float from = (float(i) + .5f * Chance(i, 1)) * width, to = from + width * (.35f + .4f * Chance(i, 2));
    const Colour shade = i % 2 ? hair.Darker(.5f).Alpha(.4f) : hair.Lighter(.4f).Alpha(.32f);
    d.Fill(Path::Of({parting, end(from), end(to)}), shade);
  }
  d.Inside({});
}

void LightEdges(Drawing& d) {
  constexpr Vector2 way{5, -3};  // units, towards the light
  const Colour light = Colour::Hex(0x9CC8FF);
  const int dx = std::lround(way.x * d.scale), dy = std::lround(way.y * d.scale);
  std::vector<float> covered(d.pixels.size());
  std::ranges::transform(d.pixels, covered.begin(), &Vector4::a);
  for (int y = 0; y < d.pixelHeight; ++y)
    for (int x = 0; x < d.pixelWidth; ++x) {
      const int fromX = x + dx, fromY = y + dy;
      const bool isWithin = fromX < d.pixelWidth && fromY >= 0;
      Vector4& pixel = d.pixels[size_t(y * d.pixelWidth + x)];
      const float lit = .6f * std::max(pixel.a - (isWithin ? covered[size_t(fromY * d.pixelWidth + fromX)] : 0), 0.f);
      pixel += (Vector4(light.r, light.g, light.b, 1) * pixel.a - pixel) * lit;
    }
}

void PaintFrame(Drawing& d, Colour ground) {
  const Path frame = Path::Rectangle(0, 0, 320, 320, 50);
  Drawing behind(d.pixelWidth, d.pixelHeight, d.scale);
  behind.Fill(frame, {ground.Lighter(.3f), ground.Darker(.45f), {20, 0}, {300, 320}});
  for (size_t i = 0; i < d.pixels.size(); ++i) d.pixels[i] += behind.pixels[i] * (1 - d.pixels[i].a);
  d.Trim(frame);
}

}  // namespace content::faces
