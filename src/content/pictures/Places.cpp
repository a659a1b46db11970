// Places, for any shape of frame: late sun, thin fog, a landmark, and the road in front.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::places {
namespace {

// What stands there, and in which light: the same land looks like another place at another hour.
enum class Land { River, Docks, Mountain, Town, Canyon, Refinery, Hall };
struct Area {
  std::string_view name;
  Land land;
  uint32_t high, low, sun, far, near;
};
static const Area areas[] = {
    {"river", Land::River, 0x2B3A66, 0xFFA465, 0xFFEBC0, 0xA85A63, 0x46314F},
    {"docks", Land::Docks, 0x1F4E63, 0xF2B36B, 0xFFF0C8, 0x8E8A78, 0x2C4350},
    {"mountain", Land::Mountain, 0x3B6AA0, 0xCFE6F5, 0xFFFFFF, 0x6E8FB2, 0x3C5A78},
    {"downtown", Land::Town, 0x2A1F52, 0xF0688A, 0xFFD0B0, 0x8C4878, 0x2E2150},
    // Of the live events
    {"rampage", Land::Town, 0x3A0A1E, 0xFF4A2E, 0xFFD27A, 0xA3263A, 0x2A0B1C},
    {"endurance", Land::River, 0x0E2A5C, 0x3FB4E8, 0xE9FBFF, 0x2E6FA8, 0x10284C},
    {"icerush", Land::Mountain, 0x06243F, 0x58E0D0, 0xD9FFF6, 0x3D87A6, 0x12395A},
    {"icefury", Land::Mountain, 0x24103E, 0xF06A8E, 0xFFE3E8, 0x8A5B94, 0x33224F},
    {"inferno", Land::Refinery, 0x160B10, 0xFF7A1C, 0xFFE08A, 0x8A3415, 0x1E0E10},
    {"quarry", Land::Canyon, 0x58708A, 0xF4D9A4, 0xFFF6DC, 0xC79858, 0x7A5430},
    {"ridge", Land::Mountain, 0x2B1D6B, 0xB57BFF, 0xFFE9FF, 0x6A52B0, 0x2C2160},
    {"canyon", Land::Canyon, 0x5A2440, 0xFFA052, 0xFFE6A8, 0xC4532E, 0x6E2822},
    {"gutter", Land::River, 0x12382E, 0xC9E05A, 0xFBFFD0, 0x5C8A4A, 0x1B3A30},
    {"fearless", Land::Canyon, 0x1A0A2A, 0xE0245A, 0xFFC0A0, 0x7A1B48, 0x2A0F2C},
    {"convoy", Land::Mountain, 0x37452F, 0xE8D48A, 0xFFF8D8, 0x7F8B5C, 0x37432E},
    {"blackout", Land::Town, 0x07090F, 0x7A1626, 0xF04A4A, 0x3A1422, 0x0B0A12},
    {"neon", Land::Town, 0x120A3C, 0x1FD6E0, 0xFF9CF2, 0x5A3CC0, 0x1A1048},
    {"proving", Land::Docks, 0x3C1F14, 0xFFB03A, 0xFFF0B8, 0xA8652A, 0x3E2318},
    {"hero", Land::Hall, 0x0B0E14, 0x4A3A12, 0xFFE27A, 0x8A6A1C, 0x14161C},
    {"community", Land::Hall, 0x0C0D24, 0x2A3AA8, 0x9CC8FF, 0x3C4CC8, 0x12143A},
};

// A place while it is painted: lengths follow the height of the frame, so that every shape shows the same things.
struct Scene {
  Drawing& d;
  const Area& area;
  const bool ahead = false;  // along the road; else across it
  const float w = d.width;
  const float h = d.height * (ahead ? .62f : 1);
  const float horizon = d.height * (ahead ? .46f : .68f);
  const float road = horizon + h * .12f;
  const float sunX = w * (ahead ? .6f : .74f);
  const float sunY = horizon - h * .2f;
  const Colour high = Colour::Hex(area.high);
  const Colour low = Colour::Hex(area.low);
  const Colour sun = Colour::Hex(area.sun);
  const Colour far = Colour::Hex(area.far);
  const Colour near = Colour::Hex(area.near);

  void Sky() {
    d.Fill(Path::Rectangle(0, 0, w, d.height), Paint::Down(high, low, 0, horizon));
    d.Fill(Path::Circle(sunX, sunY, h * .55f), Paint::Around(sun.Alpha(.55f), sun.Alpha(0), sunX, sunY, h * .55f));
    d.Fill(Path::Circle(sunX, sunY, h * .085f), sun);
  }

  void Towers() {  // two rows; the farther one is paler and taller
    const float step = h * .07f;
    for (int row = 0; row < 2; ++row)
      for (int i = 0; float(i) * step < w; ++i) {
        float x = float(i) * step, tall = h * (.06f + (row ? .14f : .26f) * Chance(row, i));
        if (std::abs(x + step / 2 - sunX) < h * .15f) tall *= .35f;  // room for the sun
        Colour c = far.Alpha(row ? .85f : .45f);
        d.Fill(Path::Rectangle(x, horizon - tall, step * (row ? .9f : 1.01f), tall),
            Paint::Down(c, c.Alpha(.35f), horizon - tall, horizon));
      }
  }

  void Peaks() {
    for (int row = 0; row < 2; ++row)
      for (int i = 0; float(i) * h * .4f < w + h * .4f; ++i) {
        const float x = (float(i) - (row ? .5f : 0)) * h * .4f;
        const float tall = h * ((row ? .16f : .34f) + .16f * Chance(row + 20, i));
        const float top = horizon - tall;
        const float half = tall * 1.25f;
        Colour c = far.Mix(low, row ? 0 : .4f);
        d.Fill(Path::Of({{x - half, horizon}, {x, top}, {x + half, horizon}}), Paint::Down(c, c.Mix(low, .5f), top, horizon));
        d.Fill(Path::Of({{x, top}, {x + half, horizon}, {x + half * .2f, horizon}}),
            c.Darker(.2f).Alpha(.35f));  // the side in the shade
        auto snow = [&](float across, float down) { return Vector2(x + half * across, top + tall * down); };
        d.Fill(Path::Of({snow(0, 0), snow(.3f, .3f), snow(.13f, .26f), snow(.05f, .38f), snow(-.07f, .25f), snow(-.17f, .34f),
                   snow(-.27f, .27f)}),
            Colour{1, 1, 1, .92f});
      }
  }

  void Water() {  // with the sun in it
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
        if (cable)
          d.Stroke(Path::Of({{x, y - high}, {x + h * .075f * float(cable), y - h * .045f}}), h * .003f, near.Alpha(.8f), 0, false);
      }
    }
  }

  void Cranes(float y) {  // and the boxes that they load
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

  void Blocks(float y) {  // houses with lit windows
    const float u = h * .01f;
    for (int i = 0; float(i) * 11 * u < w; ++i) {
      const float x = float(i) * 11 * u, tall = h * (.16f + .3f * Chance(9, i));
      d.Fill(Path::Rectangle(x, y - tall, 9.5f * u, tall), near);
      for (int window = 0; float(window / 4) * 3 * u < tall - 3 * u; ++window)
        if (Chance(window, i) > .55f)
          d.Fill(Path::Rectangle(
                     x + u * (1 + 2 * float(window % 4)), y - tall + u * (1.2f + 3 * float(window / 4)), 1.1f * u, 1.4f * u),
              sun.Alpha(.75f));
    }
  }

  void Mesas() {  // with their layers
    for (int row = 0; row < 2; ++row)
      for (int i = -1; float(i) * h * .34f < w + h * .3f; ++i) {
        const float x = (float(i) + (row ? .45f : 0)) * h * .34f + h * .1f * Chance(row + 30, i);
        const float tall = h * ((row ? .1f : .22f) + .14f * Chance(row + 31, i));
        const float half = h * (.1f + .09f * Chance(row + 32, i));
        const Path rock =
            Path::Of({{x - half * 1.35f, horizon}, {x - half, horizon - tall * .55f}, {x - half * .9f, horizon - tall},
                {x + half * .8f, horizon - tall}, {x + half, horizon - tall * .5f}, {x + half * 1.4f, horizon}});
        const Colour c = row ? far : far.Mix(low, .45f);
        d.Fill(rock, Paint::Down(c.Lighter(.12f), c.Mix(low, .35f), horizon - tall, horizon));
        for (float layer : {.25f, .5f, .72f})
          d.Fill(Path::Rectangle(
                     x - half * (.86f + layer * .3f), horizon - tall * (1 - layer), half * (1.7f + layer * .55f), tall * .05f),
              c.Darker(.25f).Alpha(.5f));
        d.Fill(Path::Of({{x + half * .25f, horizon - tall}, {x + half * .8f, horizon - tall}, {x + half, horizon - tall * .5f},
                   {x + half * 1.4f, horizon}, {x + half * .5f, horizon}}),
            c.Darker(.35f).Alpha(.45f));
      }
  }

  void Refinery(float y) {  // towers, tanks and pipes; two of the chimneys burn
    const float u = h * .01f;
    for (int i = 0; float(i) * 9 * u < w; ++i) {
      const float x = float(i) * 9 * u, tall = h * (.1f + .26f * Chance(12, i));
      const int kind = int(Chance(13, i) * 3);
      if (kind == 0) {
        d.Fill(Path::Rectangle(x + 2 * u, y - tall * 1.15f, 2.4f * u, tall * 1.15f), near);
        if (Chance(14, i) > .35f) {
          const float fx = x + 3.2f * u, fy = y - tall * 1.15f;
          d.Fill(Path::Circle(fx, fy - 3 * u, 9 * u), Paint::Around(low.Alpha(.6f), low.Alpha(0), fx, fy - 3 * u, 9 * u));
          d.Fill(Path()
                     .Move(fx - 1.3f * u, fy)
                     .Curve(fx - 3 * u, fy - 4 * u, fx + 1.5f * u, fy - 8 * u)
                     .Curve(fx + 3 * u, fy - 3 * u, fx + 1.3f * u, fy),
              Paint::Down(low, sun, fy - 8 * u, fy));
        }
      } else if (kind == 1) {
        d.Fill(
            Path::Rectangle(x, y - tall, 6 * u, tall, 2.6f * u), Paint::Across(near.Lighter(.12f), near.Darker(.2f), x, x + 6 * u));
        for (float lamp = .15f; lamp < .9f; lamp += .24f)
          d.Fill(Path::Rectangle(x + 1.2f * u, y - tall * lamp, 3.6f * u, .6f * u), sun.Alpha(.7f));
      } else d.Fill(Path::Rectangle(x - u, y - tall * .42f, 11 * u, tall * .42f, 1.6f * u), near.Lighter(.05f));
    }
    for (float pipe : {5.f, 8.f}) d.Fill(Path::Rectangle(0, y - pipe * u, w, .9f * u), near.Lighter(.1f));
  }

  void Hall() {  // beams from the roof on whatever stands in the middle
    for (float x : {-.62f, -.3f, 0.f, .3f, .62f}) {
      const float from = w / 2 + x * h, to = w / 2 + x * h * .34f;
      d.Fill(Path::Of({{from - h * .012f, 0}, {from + h * .012f, 0}, {to + h * .15f, road}, {to - h * .15f, road}}),
          Paint::Down(sun.Alpha(.34f), sun.Alpha(.02f), 0, road), h * .008f);
      d.Fill(Path::Rectangle(from - h * .03f, 0, h * .06f, h * .012f), sun);
    }
    for (int i = 0; float(i) * h * .09f < w; ++i)
      d.Fill(Path::Rectangle(float(i) * h * .09f, horizon - h * .16f, h * .01f, h * .16f), far.Alpha(.35f));
    d.Fill(Path::Rectangle(0, horizon - h * .165f, w, h * .008f), far.Alpha(.8f));
  }

  void Road() {
    d.Fill(Path::Rectangle(0, horizon - h * .1f, w, h * .16f),
        Paint::Down(low.Alpha(0), low.Alpha(.35f), horizon - h * .1f, horizon + h * .06f));  // fog
    d.Fill(Path::Rectangle(0, road, w, h - road), Paint::Down(Colour::Hex(0x3A3D47), Colour::Hex(0x1B1D24), road, h));
    d.Fill(Path::Rectangle(0, road - h * .05f, w, h * .02f), near.Lighter(.25f));  // the rail on its posts
    for (float x = h * .05f; x < w; x += h * .16f)
      d.Fill(Path::Rectangle(x, road - h * .05f, h * .012f, h * .055f), near.Darker(.2f));
    d.Fill(Path::Rectangle(0, road, w, h * .012f), sun.Alpha(.75f));
    for (float x = h * .04f, y = h * .9f, lean = h * .014f; x < w; x += h * .3f)
      d.Fill(Path::Of({{x + lean, y}, {x + lean + h * .146f, y}, {x + h * .146f, y + lean}, {x, y + lean}}), Colour{1, 1, 1, .6f});
  }

  // The road as its driver sees it: to the middle of the horizon, between lamps.
  void RoadAhead() {
    const float depth = d.height - horizon;
    auto at = [&](float side, float away) { return Vector2(w / 2 + side * depth * .92f / away, horizon + depth / away); };
    auto strip = [&](float left, float right, float there, float here) {
      return Path::Of({at(left, there), at(right, there), at(right, here), at(left, here)});
    };
    d.Fill(
        Path::Rectangle(0, horizon, w, depth), Paint::Down(near.Mix(low, .55f), near.Darker(.5f), horizon, horizon + depth * .7f));
    d.Fill(strip(-1, 1, 90, .98f),
        Paint::Down(Colour::Hex(0x3A3D47).Mix(low, .5f), Colour::Hex(0x14161C), horizon, horizon + depth * .8f));
    d.Fill(strip(-.3f, .3f, 90, 1.2f), Paint::Down(sun.Alpha(.5f), sun.Alpha(0), horizon, horizon + depth * .55f),
        h * .012f);  // the sky on it
    for (float side : {-1.f, 1.f}) {
      d.Fill(strip(side * .9f, side * .94f, 60, .98f), Colour{1, 1, 1, .75f});
      float away = 1;
      for (int i = 0; i < 22; ++i, away *= 1.2f)
        d.Fill(strip(side, side * 1.07f, away * 1.2f, away), i % 2 ? Colour::Hex(0xF2F2F2).Mix(near, .25f) : low.Mix(near, .2f));
      for (float post = 1.5f; post < 24; post *= 1.6f) {
        const Vector2 foot = at(side * 1.32f, post);
        const float tall = depth * .92f / post, thick = std::max(depth * .022f / post, 1.f);
        d.Fill(Path::Rectangle(foot.x - thick / 2, foot.y - tall, thick, tall), near.Darker(.35f));
        d.Fill(
            Path::Rectangle(std::min(foot.x, foot.x - side * tall * .22f), foot.y - tall, tall * .22f, thick), near.Darker(.35f));
        d.Fill(Path::Circle(foot.x - side * tall * .2f, foot.y - tall + thick, tall * .16f),
            Paint::Around(sun.Alpha(.8f), sun.Alpha(0), foot.x - side * tall * .2f, foot.y - tall + thick, tall * .16f));
      }
    }
    for (float away = 1.05f; away < 40; away *= 1.55f) d.Fill(strip(-.016f, .016f, away * 1.25f, away), Colour{1, 1, 1, .7f});
    d.Fill(Path::Rectangle(0, horizon - h * .07f, w, h * .12f),
        Paint::Down(low.Alpha(0), low.Alpha(.4f), horizon - h * .07f, horizon + h * .05f));  // fog
  }

  void Floor() {  // of the hall: it shines in the middle
    const float depth = d.height - horizon;
    d.Fill(Path::Rectangle(0, horizon, w, depth), Paint::Down(near.Lighter(.1f), near.Darker(.6f), horizon, d.height));
    d.Fill(Path::Ellipse(w / 2, horizon + depth * .4f, h * .5f, depth * .3f),
        Paint::Around(sun.Alpha(.45f), sun.Alpha(0), w / 2, horizon + depth * .4f, h * .5f));
    d.Fill(Path::Rectangle(0, horizon, w, h * .004f), sun.Alpha(.5f));
  }

  void All() {
    const float shore = horizon + h * .03f;
    if (area.land == Land::Hall) {
      d.Fill(Path::Rectangle(0, 0, w, d.height), Paint::Down(high, low, 0, horizon));
      Floor();
      return Hall();
    }
    Sky();
    if (area.land == Land::Mountain) {
      Peaks();
      d.Fill(Path::Rectangle(0, horizon, w, road - horizon),
          Paint::Down(
              Colour::Hex(0xDCE8F0).Mix(low, area.name == "mountain" ? 0 : .4f), high.Lighter(.55f), horizon, road));  // snow
    } else if (area.land == Land::Canyon) {
      Mesas();
      d.Fill(Path::Rectangle(0, horizon, w, road - horizon), Paint::Down(far.Mix(low, .4f), near, horizon, road));
    } else {
      Towers();
      Water();
    }
    switch (area.land) {
      case Land::River: Bridge(shore); break;
      case Land::Docks: Cranes(shore); break;
      case Land::Mountain: Firs(shore); break;
      case Land::Town: Blocks(shore); break;
      case Land::Refinery: Refinery(shore); break;
      default: break;
    }
    ahead ? RoadAhead() : Road();
  }
};

// "place/river12" has round corners; with "-top" only the upper ones, for something that is joined to it below. "-ahead": seen
// from the road, with the middle of the picture as its heart, so that it can be cut to any shape.
static Sprite Place(std::string_view kind, float corner, Colour) {
  const bool top = kind.ends_with("-top"), ahead = kind.ends_with("-ahead");
  if (top) kind.remove_suffix(4);
  if (ahead) kind.remove_suffix(6);
  auto area = std::find_if(std::begin(areas), std::end(areas), [&](auto& a) { return a.name == kind; });
  if (area == std::end(areas)) return {};
  return {Sprite::Free, {0, 0}, 0, 1, [area, corner, top, ahead](Drawing& d) {
            Scene{d, *area, ahead}.All();
            if (corner > 0) d.Trim(Path::Rectangle(0, 0, d.width, top ? d.height + corner * 2 : d.height, corner));
          }};
}

// What lies behind every screen: the last light over a dark town.
static Sprite Backdrop(std::string_view, float, Colour) {
  return {Sprite::Free, {0, 0}, 0, .25f, [](Drawing& d) {
            const float w = d.width, h = d.height, horizon = h * .56f;
            d.Fill(Path::Rectangle(0, 0, w, h), Paint::Down(Colour::Hex(0x141C29), Colour::Hex(0x3A4258), 0, horizon));
            d.Fill(Path::Circle(w * .7f, horizon, w * .9f),
                Paint::Around(Colour::Hex(0xFF8A4A, .3f), Colour::Hex(0xFF8A4A, 0), w * .7f, horizon, w * .9f));
            for (int layer = 0; layer < 2; ++layer) {  // out of focus, so that nothing there competes with a panel
              float step = layer ? 92.f : 68.f;
              Path town;
              for (int i = -1; float(i) * step < w + step; ++i) {
                float top = horizon - (layer ? 40.f : 110.f) - 170 * Chance(layer + 40, i), x = float(i) * step;
                if (town.points.empty()) town.Move(x, h + 40);
                town.Line(x, top).Line(x + step, top);
              }
              d.Fill(town.Line(w + 200, h + 40), Colour::Hex(layer ? 0x151B27 : 0x2A2F40), layer ? 12.f : 18.f);
            }
            d.Fill(Path::Rectangle(0, horizon - 120, w, h),
                Paint::Down(Colour::Hex(0x0C1016, 0), Colour::Hex(0x0C1016), horizon - 120, horizon + 160));
          }};
}

static const SpriteFamily placeFamily("place", &Place);
static const SpriteFamily backdropFamily("backdrop", &Backdrop);

}  // namespace
}  // namespace content::places
