// Pictures of races:
//   race/Takedown            a way to win
//   takedown/rear            a style of takedown
//   track/track_SI_MTN_pass  the place where a track begins
// The symbols of the first two are painted in a square of 64 by 64 units; x points right, y down.
#include <span>
#include "content/pictures/Places.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::races {
namespace {

constexpr Color white = colors::White;

void DrawLine(Drawing& d, std::initializer_list<Vector2> points, float thickness) {
  d.Stroke(Path::Polygon(points), thickness, white);
}

Path Shield() { return Path().Move(32, 4).Curve(42, 12, 56, 12).Curve(58, 44, 32, 60).Curve(6, 44, 8, 12).Curve(22, 12, 32, 4); }

struct Symbol {
  std::string_view name;
  void (*paint)(Drawing& d);
};

Sprite Find(std::span<const Symbol> symbols, std::string_view name) {
  for (const Symbol& symbol : symbols)
    if (symbol.name == name) return {.size = {64, 64}, .paint = symbol.paint, .takesTextColor = true};
  return {};
}

// ---- ways to win

const Symbol modeSymbols[] = {
    {"Takedown",
        [](Drawing& d) {  // a target in the sights
          d.Outline(Path::Circle(32, 32, 19), 6, white);
          for (float start : {2.f, 46.f}) {
            DrawLine(d, {{32, start}, {32, start + 16}}, 6);
            DrawLine(d, {{start, 32}, {start + 16, 32}}, 6);
          }
          d.Fill(Path::Circle(32, 32, 5), white);
        }},
    {"Distance",
        [](Drawing& d) {  // a road to the horizon
          const Path nearDash = Path::Polygon({{30, 46}, {34, 46}, {35.5f, 58}, {28.5f, 58}});
          const Path middleDash = Path::Polygon({{30.6f, 28}, {33.4f, 28}, {34, 39}, {30, 39}});
          const Path farDash = Path::Polygon({{31, 14}, {33, 14}, {33.3f, 22}, {30.7f, 22}});
          Path road = Path::Polygon({{24, 8}, {40, 8}, {62, 58}, {2, 58}});
          d.Fill(road.Append(nearDash).Append(middleDash).Append(farDash), white);
        }},
    {"Airtime",
        [](Drawing& d) {  // a jump over a ramp
          const Path ramp = Path::Polygon({{2, 58}, {30, 58}, {30, 36}});
          const Path flight = Path().Move(34, 26).Curve(46, 8, 58, 24), arrowhead = Path::Polygon({{63, 14}, {62, 36}, {46, 25}});
          d.Fill(ramp, white);
          d.Stroke(flight, 6, white);
          d.Fill(arrowhead, white);
        }},
    {"Survival",
        [](Drawing& d) {  // a first-aid cross on a shield
          const Path cross = Path::Polygon({{29, 20}, {35, 20}, {35, 28}, {43, 28}, {43, 34}, {35, 34}, {35, 42}, {29, 42},
              {29, 34}, {21, 34}, {21, 28}, {29, 28}});
          d.Fill(Shield().Append(cross), white);
        }},
    {"Destruction", [](Drawing& d) { d.Fill(Path::Star(32, 32, 30, 15, 9).Append(Path::Star(32, 32, 12, 6, 7)), white); }},
    {"Catchup",
        [](Drawing& d) {  // two arrows
          for (float x : {8.f, 30.f}) DrawLine(d, {{x, 10}, {x + 22, 32}, {x, 54}}, 9);
        }},
    {"RaceWildcard",
        [](Drawing& d) {  // a playing card
          d.Outline(Path::Rectangle(12, 5, 40, 54, 6), 6, white);
          d.Fill(Path::Star(32, 32, 13, 6), white);
        }},
    {"TimeTrial",
        [](Drawing& d) {  // a stopwatch
          const std::initializer_list<Vector2> hands = {{32, 24}, {32, 37}, {41, 42}};
          const std::initializer_list<Vector2> button = {{25, 5}, {39, 5}}, stem = {{32, 5}, {32, 14}};
          d.Outline(Path::Circle(32, 36, 22), 7, white);
          DrawLine(d, hands, 5.5f);
          DrawLine(d, button, 6);
          DrawLine(d, stem, 5);
        }},
};

Sprite ModeSymbol(std::string_view name, float /*number*/, Color /*color*/) { return Find(modeSymbols, name); }

const SpriteFamily modeFamily("race", &ModeSymbol);
const SpriteAlias rivals("race/RaceAI", "icon/flag");
const SpriteAlias ghost("race/RaceGhost", "icon/versus");
const SpriteAlias collection("race/Collection", "icon/star");
const SpriteAlias endless("race/Endless", "race/Distance");

// ---- styles of takedowns, seen from above. The bright car is the player's.

enum class Driver { Player, Rival };
enum class Direction { Upwards, Across };

void PaintCar(Drawing& d, Vector2 center, Driver driver, Direction direction = Direction::Upwards) {
  const float x = center.x, y = center.y;
  const bool isAcross = direction == Direction::Across;
  const float w = isAcross ? 30 : 17, h = isAcross ? 17 : 30;
  const Path glass = isAcross ? Path::Rectangle(x + 1, y - 6, 5, 12, 1.5f) : Path::Rectangle(x - 6, y - 6, 12, 5, 1.5f);
  d.Fill(Path::Rectangle(x - w / 2, y - h / 2, w, h, 5).Append(glass), white.TimesAlpha(driver == Driver::Player ? 1 : .5f));
}

void PaintBurst(Drawing& d, float x, float y, float size) { d.Fill(Path::Star(x, y, size, size * .45f, 8), white); }

const Symbol takedownSymbols[] = {
    {"standard", [](Drawing& d) { PaintBurst(d, 32, 32, 30); }},
    {"rear",
        [](Drawing& d) {
          PaintCar(d, {32, 16}, Driver::Rival);
          PaintCar(d, {32, 48}, Driver::Player);
        }},
    {"side",
        [](Drawing& d) {
          PaintCar(d, {16, 34}, Driver::Player);
          PaintCar(d, {47, 30}, Driver::Rival);
          PaintBurst(d, 31, 12, 9);
        }},
    {"tbone",
        [](Drawing& d) {
          PaintCar(d, {32, 14}, Driver::Rival, Direction::Across);
          PaintCar(d, {32, 41}, Driver::Player);
        }},
    {"dfa",
        [](Drawing& d) {  // "death from above": onto another car
          PaintCar(d, {32, 53}, Driver::Rival, Direction::Across);
          PaintCar(d, {32, 11}, Driver::Player, Direction::Across);
          d.Fill(Path::Polygon({{28, 22}, {36, 22}, {36, 31}, {44, 31}, {32, 42}, {20, 31}, {28, 31}}), white);
        }},
    {"midair",
        [](Drawing& d) {  // both in the air
          PaintCar(d, {17, 20}, Driver::Player, Direction::Across);
          PaintCar(d, {48, 20}, Driver::Rival, Direction::Across);
          DrawLine(d, {{4, 46}, {18, 46}, {26, 56}, {38, 56}, {46, 46}, {60, 46}}, 5);
        }},
    {"combo",
        [](Drawing& d) {  // three arrows
          for (float x : {2.f, 20.f, 38.f}) DrawLine(d, {{x + 4, 14}, {x + 18, 32}, {x + 4, 50}}, 7);
        }},
};

Sprite TakedownSymbol(std::string_view name, float /*number*/, Color /*color*/) {
  const Sprite found = Find(takedownSymbols, name);
  return found.paint ? found : Find(takedownSymbols, "standard");
}

const SpriteFamily takedownFamily("takedown", &TakedownSymbol);

// ---- tracks

Sprite TrackPicture(std::string_view track, float /*number*/, Color /*color*/) {
  return *Sprites::Find("place/" + PlaceOfTrack(track));  // never null, since all places have a picture
}

const SpriteFamily trackFamily("track", &TrackPicture);

}  // namespace
}  // namespace content::races
