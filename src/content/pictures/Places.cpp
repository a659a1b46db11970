// Places, for any shape of frame: late sun, thin fog, a landmark, and the road in front.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content {
namespace {

struct Area { std::string_view name; uint32_t high, low, sun, far, near; };
static const Area areas[] = {{"river", 0x2B3A66, 0xFFA465, 0xFFEBC0, 0xA85A63, 0x46314F},
                             {"docks", 0x1F4E63, 0xF2B36B, 0xFFF0C8, 0x8E8A78, 0x2C4350},
                             {"mountain", 0x3B6AA0, 0xCFE6F5, 0xFFFFFF, 0x6E8FB2, 0x3C5A78},
                             {"downtown", 0x2A1F52, 0xF0688A, 0xFFD0B0, 0x8C4878, 0x2E2150}};

// A place while it is painted: lengths follow the height of the frame, so that every shape shows the same things.
struct Scene {
  Drawing& d;
  const Area& area;
  const float w = d.width, h = d.height, horizon = h * .68f, road = h * .8f, sunX = w * .74f, sunY = horizon - h * .2f;
  const Colour high = Colour::Hex(area.high), low = Colour::Hex(area.low), sun = Colour::Hex(area.sun), far = Colour::Hex(area.far), near = Colour::Hex(area.near);

  void Sky() {
    d.Fill(Path::Rectangle(0, 0, w, h), Paint::Down(high, low, 0, horizon));
    d.Fill(Path::Circle(sunX, sunY, h * .55f), Paint::Around(sun.Alpha(.55f), sun.Alpha(0), sunX, sunY, h * .55f));
    d.Fill(Path::Circle(sunX, sunY, h * .085f), sun);
  }

  void Towers() {                                      // two rows; the farther one is paler and taller
    const float step = h * .07f;
    for (int row = 0; row < 2; ++row)
      for (int i = 0; float(i) * step < w; ++i) {
        float x = float(i) * step, tall = h * (.06f + (row ? .14f : .26f) * Chance(row, i));
        if (std::abs(x + step / 2 - sunX) < h * .15f) tall *= .35f;    // room for the sun
        Colour c = far.Alpha(row ? .85f : .45f);
        d.Fill(Path::Rectangle(x, horizon - tall, step * (row ? .9f : 1.01f), tall), Paint::Down(c, c.Alpha(.35f), horizon - tall, horizon));
      }
  }

  void Peaks() {
    for (int row = 0; row < 2; ++row)
      for (int i = 0; float(i) * h * .4f < w + h * .4f; ++i) {
        const float x = (float(i) - (row ? .5f : 0)) * h * .4f, tall = h * ((row ? .16f : .34f) + .16f * Chance(row + 20, i)), top = horizon - tall, half = tall * 1.25f;
        Colour c = far.Mix(low, row ? 0 : .4f);
        d.Fill(Path::Of({{x - half, horizon}, {x, top}, {x + half, horizon}}), Paint::Down(c, c.Mix(low, .5f), top, horizon));
        d.Fill(Path::Of({{x, top}, {x + half, horizon}, {x + half * .2f, horizon}}), c.Darker(.2f).Alpha(.35f));               // the side in the shade
        auto snow = [&](float across, float down) { return Vector2(x + half * across, top + tall * down); };
        d.Fill(Path::Of({snow(0, 0), snow(.3f, .3f), snow(.13f, .26f), snow(.05f, .38f), snow(-.07f, .25f), snow(-.17f, .34f), snow(-.27f, .27f)}), Colour{1, 1, 1, .92f});
      }
  }

  void Water() {                                       // with the sun in it
    d.Fill(Path::Rectangle(0, horizon, w, road - horizon), Paint::Down(low.Mix(high, .3f), high.Darker(.3f), horizon, road));
    for (int i = 0; i < 26; ++i) {
      float y = horizon + (road - horizon) * Chance(1, i), width = h * (.03f + .16f * Chance(2, i));
      d.Fill(Path::Rectangle(sunX - width / 2 + h * .12f * (Chance(3, i) - .5f), y, width, h * .005f), sun.Alpha(.7f));
    }
  }

  void Bridge(float y) {
    d.Fill(Path::Rectangle(0, y - h * .05f, w, h * .018f), near);
    for (float x : {w * .2f, w * .62f}) {
      d.Fill(Path::Of({{x - h * .016f, y}, {x - h * .008f, y - h * .4f}, {x + h * .008f, y - h * .4f}, {x + h * .016f, y}}), near);
      for (int cable = -7; cable <= 7; ++cable) {
        float high = h * (.4f - .03f * float(std::abs(cable)));
        if (cable) d.Stroke(Path::Of({{x, y - high}, {x + h * .075f * float(cable), y - h * .045f}}), h * .003f, near.Alpha(.8f), 0, false);
      }
    }
  }

  void Cranes(float y) {                               // and the boxes that they load
    const float u = h * .01f;
    for (float x = w * .1f; x < w; x += std::max(w * .3f, u * 48)) {
      d.Fill(Path::Of({{x, y}, {x + 2 * u, y - 26 * u}, {x + 4 * u, y - 26 * u}, {x + 3 * u, y}}), near);
      d.Fill(Path::Of({{x + 12 * u, y}, {x + 11 * u, y - 26 * u}, {x + 13 * u, y - 26 * u}, {x + 15 * u, y}}), near);
      d.Fill(Path::Rectangle(x - 14 * u, y - 28 * u, 42 * u, 2.4f * u), near);
      d.Stroke(Path::Of({{x - 13 * u, y - 27 * u}, {x + 7 * u, y - 38 * u}, {x + 27 * u, y - 27 * u}}), u * .7f, near, 0, false);
    }
    static const uint32_t colours[] = {0xB8452F, 0x2F6E8A, 0xC9902E, 0x4F7A52};
    for (int i = 0; float(i) * 13 * u < w; ++i)
      for (int level = 0; level < 1 + int(Chance(3, i) * 2.6f); ++level) {
        Colour c = Colour::Hex(colours[int(Chance(level, i) * 4)]).Mix(near, .45f);
        d.Fill(Path::Rectangle(float(i) * 13 * u, y - 5 * u * float(level + 1), 12.6f * u, 4.7f * u), c);
      }
  }

  void Firs(float y) {
    for (int i = 0; float(i) * h * .05f < w + h * .1f; ++i) {
      const float x = float(i) * h * .05f, tall = h * (.1f + .1f * Chance(5, i));
      for (float part : {0.f, .3f, .55f}) {
        float foot = y - tall * (.58f - part), half = tall * (.13f + part * .22f);
        d.Fill(Path::Of({{x, y - tall * (1 - part * .5f)}, {x + half, foot}, {x - half, foot}}), near.Mix(sun, part * .12f));
      }
    }
  }

  void Blocks(float y) {                               // houses with lit windows
    const float u = h * .01f;
    for (int i = 0; float(i) * 11 * u < w; ++i) {
      const float x = float(i) * 11 * u, tall = h * (.16f + .3f * Chance(9, i));
      d.Fill(Path::Rectangle(x, y - tall, 9.5f * u, tall), near);
      for (int window = 0; float(window / 4) * 3 * u < tall - 3 * u; ++window)
        if (Chance(window, i) > .55f)
          d.Fill(Path::Rectangle(x + u * (1 + 2 * float(window % 4)), y - tall + u * (1.2f + 3 * float(window / 4)), 1.1f * u, 1.4f * u), sun.Alpha(.75f));
    }
  }

  void Road() {
    d.Fill(Path::Rectangle(0, horizon - h * .1f, w, h * .16f), Paint::Down(low.Alpha(0), low.Alpha(.35f), horizon - h * .1f, horizon + h * .06f));         // fog
    d.Fill(Path::Rectangle(0, road, w, h - road), Paint::Down(Colour::Hex(0x3A3D47), Colour::Hex(0x1B1D24), road, h));
    d.Fill(Path::Rectangle(0, road - h * .05f, w, h * .02f), near.Lighter(.25f));                      // the rail on its posts
    for (float x = h * .05f; x < w; x += h * .16f) d.Fill(Path::Rectangle(x, road - h * .05f, h * .012f, h * .055f), near.Darker(.2f));
    d.Fill(Path::Rectangle(0, road, w, h * .012f), sun.Alpha(.75f));
    for (float x = h * .04f, y = h * .9f, lean = h * .014f; x < w; x += h * .3f)
      d.Fill(Path::Of({{x + lean, y}, {x + lean + h * .146f, y}, {x + h * .146f, y + lean}, {x, y + lean}}), Colour{1, 1, 1, .6f});
  }

  void All() {
    const float shore = horizon + h * .03f;
    Sky();
    if (area.name == "mountain") {
      Peaks();
      d.Fill(Path::Rectangle(0, horizon, w, road - horizon), Paint::Down(Colour::Hex(0xDCE8F0), high.Lighter(.55f), horizon, road));                       // snow
    } else Towers(), Water();
    if (area.name == "river") Bridge(shore);
    if (area.name == "docks") Cranes(shore);
    if (area.name == "mountain") Firs(shore);
    if (area.name == "downtown") Blocks(shore);
    Road();
  }
};

// "place/river12" has round corners; with "-top" only the upper ones, for something that is joined to it below.
static Sprite Place(std::string_view kind, float corner, Colour) {
  const bool top = kind.ends_with("-top");
  if (top) kind.remove_suffix(4);
  auto area = std::find_if(std::begin(areas), std::end(areas), [&](auto& a) { return a.name == kind; });
  if (area == std::end(areas)) return {};
  return {Sprite::Free, {0, 0}, 0, 1, [area, corner, top](Drawing& d) {
    Scene{d, *area}.All();
    if (corner > 0) d.Trim(Path::Rectangle(0, 0, d.width, top ? d.height + corner * 2 : d.height, corner));
  }};
}

// What lies behind every screen: the last light over a dark town.
static Sprite Backdrop(std::string_view, float, Colour) {
  return {Sprite::Free, {0, 0}, 0, .25f, [](Drawing& d) {
    const float w = d.width, h = d.height, horizon = h * .56f;
    d.Fill(Path::Rectangle(0, 0, w, h), Paint::Down(Colour::Hex(0x141C29), Colour::Hex(0x3A4258), 0, horizon));
    d.Fill(Path::Circle(w * .7f, horizon, w * .9f), Paint::Around(Colour::Hex(0xFF8A4A, .3f), Colour::Hex(0xFF8A4A, 0), w * .7f, horizon, w * .9f));
    for (int layer = 0; layer < 2; ++layer) {          // out of focus, so that nothing there competes with a panel
      float step = layer ? 92.f : 68.f;
      Path town;
      for (int i = -1; float(i) * step < w + step; ++i) {
        float top = horizon - (layer ? 40.f : 110.f) - 170 * Chance(layer + 40, i), x = float(i) * step;
        if (town.points.empty()) town.Move(x, h + 40);
        town.Line(x, top).Line(x + step, top);
      }
      d.Fill(town.Line(w + 200, h + 40), Colour::Hex(layer ? 0x151B27 : 0x2A2F40), layer ? 12.f : 18.f);
    }
    d.Fill(Path::Rectangle(0, horizon - 120, w, h), Paint::Down(Colour::Hex(0x0C1016, 0), Colour::Hex(0x0C1016), horizon - 120, horizon + 160));
  }};
}

[[maybe_unused]] static const bool added = (Sprites::AddFamily("place", Place), Sprites::AddFamily("backdrop", Backdrop), true);

}  // namespace
}  // namespace content
