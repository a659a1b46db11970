// Props of the areas of Los Angeles: posts near the road, a landmark in the middle, buildings behind.
#include "content/pictures/Lettering.h"
#include "content/tracks/PieceMaker.h"
#include "content/tracks/Signs.h"

namespace content {

void PieceMaker::MakeProps() {
  DressSweep();
  switch (area) {
    case Area::River: AddRiverProps(); break;
    case Area::Docks: AddDocksProps(); break;
    case Area::Downtown: AddDowntownProps(); break;
    case Area::Freeway: AddFreewayProps(); break;
    case Area::Industry: AddIndustryProps(); break;
    case Area::Quarry: AddQuarryProps(); break;
    case Area::RaisedFreeway: AddRaisedFreewayProps(); break;
    case Area::Tunnel: AddTunnelProps(); break;
    case Area::Mountain: AddMountainProps(); break;
    case Area::Bunker: AddBunkerProps(); break;
    case Area::Cave: AddCaveProps(); break;
    case Area::Ice: AddIceProps(); break;
    default: break;
  }
}

// A bridge on round arches, with lamps along the top.
void PieceMaker::AddArchBridge(float z) {
  const Brush concrete{0xD6C4A6, Surface::Concrete}, rail{0x4F6A70};
  const float extraWidth = ExtraWidth(z);
  piece.bridges.push_back({z, 18});
  SetOrigin(z, 0, /*onGround=*/false);
  props.Box(Vector3(2, 11.6f, 0), Vector3(104, 1.5f, 11), concrete);
  for (float end : {-36.f, 42.f}) props.Box(Vector3(end, 7.5f, 0), Vector3(9, 4.2f, 10), concrete);
  for (float w : {-5.2f, 5.2f}) {
    props.Box(Vector3(2, 13.1f, w), Vector3(104, 1, 0.4f), concrete);
    for (float x = -30; x <= 34; x += 8) {
      props.Beam(Vector3(x, 14, w), Vector3(x, 17.5f, w), 0.14f, rail);
      props.Box(Vector3(x, 17.4f, w), Vector3(0.5f, 0.6f, 0.5f), {0xFFE0A8, Surface::Glow});
    }
  }
  for (float pier : {-16 - extraWidth, 21 + extraWidth})
    props.Box(Vector3(pier, -0.5f, 0), Vector3(2, 12.2f, 9), concrete);  // behind the walls
  for (int i = 0; i < 8; ++i) {                                          // the arch between the piers
    float a = 3.14159f * float(i) / 8, b = 3.14159f * float(i + 1) / 8;
    auto archPoint = [=](float angle, float w) {
      return Vector3(2.6f - std::cos(angle) * (17.6f + extraWidth), 6.6f + std::sin(angle) * 4.6f, w);
    };
    props.Quad(archPoint(a, -4.5f), archPoint(b, -4.5f), archPoint(b, 4.5f), archPoint(a, 4.5f), concrete);
    Vector3 left = archPoint(a, -4.5f), right = archPoint(b, -4.5f);
    props.Quad(left, Vector3(left.x, 11.7f, -4.5f), Vector3(right.x, 11.7f, -4.5f), right, concrete);
  }
}

// Paints a quad onto the river's bank. corners: clockwise as seen from the road, in metres to the right of `z` and up the slope
// from its bottom. offset: m above the bank.
void PieceMaker::PaintBank(int side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset) {
  constexpr float slopeLength = 14.7f, width = 12, height = 8.5f;  // m
  const float base = style.WallDistance(side);
  const Vector3 normal = Normalized(Vector3(float(-side) * height, width, 0));
  const uint32_t first = uint32_t(piece.scenery->vertices.size());
  for (const Vector2& corner : corners) {
    const float cornerZ = z - float(side) * corner.x, slopePosition = corner.y;
    const Vector3 position = At(cornerZ, float(side) * Widened(base + slopePosition * width / slopeLength, HalfWidth(cornerZ)),
        slopePosition * height / slopeLength + offset);
    const Vector4 detail =
        brush.surface == Surface::Bank ? Vector4(slopePosition, cornerZ, 0, 0) : Vector4(1, 1, 9, 9);  // without edges
    props.Add(position, normal, Color::Hex(brush.color).Packed(), detail, brush.surface);
  }
  for (uint32_t i : {0, 1, 2, 0, 2, 3}) piece.scenery->triangles.push_back(first + i);
}

// Returns the end of one edge of a painted stroke. If the stroke continues to `next`, the edges are mitred, so that bends have no
// notches. side: -1 or 1
static Vector2 StrokeEdge(Vector2 from, Vector2 to, const Vector2* next, float side, float halfWidth) {
  const auto sideways = [=](Vector2 direction) { return Vector2(-direction.y, direction.x) * side; };
  const Vector2 direction = Normalized(to - from), edge = sideways(direction);
  if (next) {
    const Vector2 nextEdge = sideways(Normalized(*next - to));
    const float bend = 1 + Dot(edge, nextEdge);
    if (bend > 0.5f) return to + (edge + nextEdge) * (halfWidth / bend);
  }
  return to + (direction + edge) * halfWidth;
}

// Draws a letter's strokes as straight parts; their clockwise corners lie `halfWidth` from the middle. toWall: maps the letter's
// points to the wall; they are up to 10 units to the right and 14 units down.
static void DrawLetter(char letter, const std::function<Vector2(Vector2)>& toWall, float halfWidth,
    const std::function<void(const std::array<Vector2, 4>&)>& draw) {
  for (std::vector<Vector2> stroke : Lettering::Strokes(letter)) {
    if (stroke.empty()) continue;  // a space
    std::ranges::transform(stroke, stroke.begin(), toWall);
    const size_t last = stroke.size() - 1;
    const bool isRing = stroke.front() == stroke.back();
    for (size_t i = 0; i < last; ++i) {
      const Vector2 &from = stroke[i], &to = stroke[i + 1];
      const Vector2 *before = nullptr, *after = nullptr;
      if (i > 0) before = &stroke[i - 1];
      else if (isRing) before = &stroke[last - 1];
      if (i + 1 < last) after = &stroke[i + 2];
      else if (isRing) after = &stroke[1];
      draw({StrokeEdge(to, from, before, -1, halfWidth), StrokeEdge(from, to, after, 1, halfWidth),
          StrokeEdge(from, to, after, -1, halfWidth), StrokeEdge(to, from, before, 1, halfWidth)});
    }
  }
}

// A mural on the bank. Large and plain, since cars pass it at 70 m/s.
void PieceMaker::AddMural(int side, float z) {
  constexpr float bottom = 2.6f, top = 13.2f, offset = 0.12f, layer = 0.05f;  // m
  static constexpr uint32_t paints[][4] = {{0x1F6F78, 0xE9D8AE, 0xE07A34, 0xC2402C}, {0x27496B, 0x3E8FA0, 0xE9D8AE, 0xF0B440},
      {0x6B3358, 0xD9607A, 0xF0A04A, 0xF3DFA8}, {0x2B5A4A, 0x7FAE6A, 0xEBDDB2, 0xD9622F}};
  const uint32_t* paint = paints[dice.Pick(4)];
  const int kind = dice.Pick(5);
  const float shift = dice.Between(0, 9);
  if (kind == 0) {  // a word in letters as high as the bank
    static constexpr std::string_view words[] = {"VEXA", "RIVER", "LOUD", "NITRO", "EAST", "FLOW"};
    constexpr float unitWidth = 0.66f, unitHeight = 0.52f;     // m for each unit of a letter
    constexpr float letterSpacing = 9.6f, halfStroke = 0.85f;  // m
    const std::string_view word = words[dice.Pick(int(std::size(words)))];
    const float width = letterSpacing * float(word.size()) + 2;
    if (side > 0) z += width;
    for (const bool isShade : {false, true})  // front to back: letters cover their shadows
      for (size_t i = 0; i < word.size(); ++i) {
        const Vector2 origin = Vector2(2.4f + float(i) * letterSpacing, 4.2f) + (isShade ? Vector2(0.5f, -0.5f) : Vector2(0));
        const Brush brush{isShade ? paint[3] : paint[1], Surface::Bank};
        const auto toWall = [&](Vector2 p) { return origin + Vector2(p.x * unitWidth, (14 - p.y) * unitHeight); };
        DrawLetter(word[i], toWall, halfStroke, [&](const std::array<Vector2, 4>& corners) {
          PaintBank(side, z, corners, brush, offset + (isShade ? layer : 2 * layer));
        });
      }
    for (float x = 0; x < width; x += 2 * rowSpacing) {
      const float to = std::min(x + 2 * rowSpacing, width);
      PaintBank(side, z, {{{x, bottom}, {x, top}, {to, top}, {to, bottom}}}, {paint[0], Surface::Bank}, offset);
    }
    return;
  }
  const float step = kind == 2 || kind == 3 ? rowSpacing : 2 * rowSpacing, width = 2 * rowSpacing * float(4 + dice.Pick(3)),
              middle = width / 2;
  if (side > 0) z += width;
  const auto border = [&](int i, float x) {  // border between two colours: rays, waves, peaks or slanting stripes
    const float stripe = float(i);
    switch (kind) {
      case 1: return bottom + std::abs(x - middle) * std::tan(stripe * 0.26f);
      case 2: return bottom + stripe * 2.6f + 1.3f * std::sin(x * 0.3f + stripe * 1.9f + shift);
      case 3: return bottom + stripe * 3 - 2 + 0.6f * std::abs(std::fmod(x + shift + stripe * 5, 16.f) - 8);
      default: return bottom - 12 + stripe * 3.4f + x * 0.5f;
    }
  };
  for (float x = 0; x < width; x += step)
    for (int i = 0; i < (kind == 4 ? 12 : 6); ++i) {
      const auto edge = [&](int index, float pointX) {
        return index == 0 && kind != 4 ? bottom : std::clamp(border(index, pointX), bottom, top);
      };
      const bool isLast = i == 5 && kind != 4;
      const float to = x + step, a = edge(i, x), b = isLast ? top : edge(i + 1, x), c = isLast ? top : edge(i + 1, to),
                  d = edge(i, to);
      if (b - a > 0.01f || c - d > 0.01f)
        PaintBank(side, z, {{{x, a}, {x, b}, {to, c}, {to, d}}}, {paint[i % 4], Surface::Bank}, offset);
    }
}

// The outlet of a storm drain. It lies flat, since spectators may stand over it.
void PieceMaker::AddOutlet(int side, float z) {
  constexpr float radius = 2, bottom = 0.4f, rim = 0.55f;  // m
  constexpr int steps = 6;
  const auto arch = [&](float size, const Brush& brush, float offset) {
    const auto top = [&](int i) {
      return Vector2(-std::cos(Pi * float(i) / steps), 1.1f + std::sin(Pi * float(i) / steps)) * size + Vector2(0, bottom);
    };
    for (int i = 0; i < steps; ++i)
      PaintBank(side, z, {{{top(i).x, bottom}, top(i), top(i + 1), {top(i + 1).x, bottom}}}, brush, offset);
  };
  arch(radius, {0x1A1C20}, 0.34f);
  for (float x : {-1.5f, -0.9f, -0.3f, 0.3f, 0.9f, 1.5f}) {  // grating
    const float top = bottom + 2.1f + 0.93f * std::sqrt(radius * radius - x * x);
    PaintBank(side, z, {{{x - 0.09f, bottom}, {x - 0.09f, top}, {x + 0.09f, top}, {x + 0.09f, bottom}}}, {0x6E6656}, 0.4f);
  }
  PaintBank(side, z, {{{-radius, 1.5f}, {-radius, 1.7f}, {radius, 1.7f}, {radius, 1.5f}}}, {0x6E6656}, 0.41f);
  arch(radius + rim, {0xE2D8C4}, 0.28f);
  for (float stain : {-1.6f, 0.1f, 0.9f})  // stains of water on the slope above
    PaintBank(
        side, z, {{{stain, 4}, {stain + 0.2f, 14.2f}, {stain + 0.6f, 14.2f}, {stain + 0.8f, 4}}}, {0x7C7460, Surface::Bank}, 0.17f);
}

void PieceMaker::AddBillboard(float mastHeight, Vector2 size, uint32_t choice) {
  static constexpr uint32_t posters[] = {0xD8572A, 0x1C7C8C, 0x7A2E6E, 0x2C5AA8};
  const Brush steel{0x5A5550};
  props.Beam(Vector3(0), Vector3(0, mastHeight, 0), 0.6f, steel);
  props.Box(Vector3(0, mastHeight, 0), Vector3(size, 0.5f), {posters[choice % 4], Surface::Sign, SignNumber(Board::Advert, choice)},
      steel);
}

// A gable roof with its ridge along the river.
void PieceMaker::AddGable(Vector3 base, Vector3 size, const Brush& roof, const Brush& wall) {
  const float x = size.x / 2, z = size.z / 2, eaves = 0.7f;
  const Vector3 front = base + Vector3(0, size.y, -z - eaves), back = base + Vector3(0, size.y, z + eaves);
  for (float s : {-1.f, 1.f}) {
    const Vector3 toEaves(s * (x + eaves), -size.y - 0.4f, 0);
    if (s > 0) props.Quad(front + toEaves, front, back, back + toEaves, roof);
    else props.Quad(back + toEaves, back, front, front + toEaves, roof);
  }
  props.Triangle(base + Vector3(-x, 0, -z), base + Vector3(0, size.y, -z), base + Vector3(x, 0, -z), wall);
  props.Triangle(base + Vector3(x, 0, z), base + Vector3(0, size.y, z), base + Vector3(-x, 0, z), wall);
}

// A house behind the bank: little more than its upper floor and its roof is visible from the river.
void PieceMaker::AddRiverHouse(float z, float d) {
  static constexpr uint32_t walls[] = {0xCFA67A, 0xAC7660, 0x8FB0A6, 0xE0D2B6, 0x94786C, 0x98A8B8};
  static constexpr uint32_t roofs[] = {0x96523E, 0x6B4A44, 0x4E6470};
  const uint32_t color = walls[dice.Pick(6)];
  const Brush roof{roofs[dice.Pick(3)]}, plain{Shade(color, 0.8f)}, trim{0xEFE3C8};
  const Brush wall{color, Surface::Facade, dice.Between(0.55f, 1), 0.3f};
  SetOrigin(z, d);
  switch (dice.Pick(3)) {
    case 0: {  // two storeys and a gable
      const float depth = dice.Between(13, 19), height = dice.Between(7.5f, 10.5f), width = dice.Between(11, 15);
      const Vector3 size(width, height, depth);
      props.Box(Vector3(0, -0.5f, 0), size, wall, roof);
      AddGable(Vector3(0, size.y - 0.5f, 0), Vector3(size.x, dice.Between(3, 4.5f), size.z), roof, plain);
      break;
    }
    case 1: {  // a factory with a saw-tooth roof
      constexpr float toothLength = 7;
      const int teeth = 3 + dice.Pick(2);
      const Vector3 size(16, dice.Between(7, 9), toothLength * float(teeth));
      props.Box(Vector3(0, -0.5f, 0), size, wall, plain);
      for (int i = 0; i < teeth; ++i) {
        const float from = -size.z / 2 + toothLength * float(i), bottom = size.y - 0.5f, top = bottom + 3.6f, x = size.x / 2;
        props.Quad(Vector3(-x, bottom, from), Vector3(-x, top, from), Vector3(x, top, from), Vector3(x, bottom, from), {0x5C7480});
        props.Quad(Vector3(-x, top, from), Vector3(-x, bottom, from + toothLength), Vector3(x, bottom, from + toothLength),
            Vector3(x, top, from), roof);
        props.Triangle(Vector3(-x, bottom, from + toothLength), Vector3(-x, top, from), Vector3(-x, bottom, from), plain);
        props.Triangle(Vector3(x, bottom, from), Vector3(x, top, from), Vector3(x, bottom, from + toothLength), plain);
      }
      break;
    }
    default: {  // flats, with a cornice and a water tank on the roof
      const float depth = dice.Between(14, 22), height = dice.Between(11, 19), width = dice.Between(13, 18);
      const Vector3 size(width, height, depth);
      props.Box(Vector3(0, -0.5f, 0), size, wall, plain);
      props.Box(Vector3(0, size.y - 0.5f, 0), size * Vector3(1, 0, 1) + Vector3(1, 0.7f, 1), trim, plain);
      const Vector3 tank(0, size.y, size.z * dice.Between(-0.25f, 0.25f));
      props.Column(tank, 1.9f, 1.9f, 4, 6, {0x8A5F48}, /*capped=*/false);
      props.Column(tank + Vector3(0, 4, 0), 2.2f, 0.1f, 1.3f, 6, {0x5A4A44}, /*capped=*/false);
    }
  }
}

void PieceMaker::AddRiverProps() {
  const float bridge = LandmarkZ(0.62f);
  const int kind = PickKind(sweep ? 2 : 4);  // a bend leaves no room for trains
  switch (kind) {
    case 0: AddCableBridge(bridge); break;
    case 1: AddArchBridge(bridge); break;
    case 2: AddRailway(bridge, /*height=*/10.4f, /*ground=*/0); break;
    default: AddTruss(bridge);
  }
  PlaceEvery(10, 20, [&](float z) { AddLampPost(z, -1, 27.6f, 7, 0xFFE0A8, /*lit=*/false); });
  AddMarkers(9.8f);
  for (int side : {-1, 1}) {
    for (float z = dice.Between(4, 30); z < length - 52; z += dice.Between(62, 86))
      if (!IsOutside(side, z, z + 62)) AddMural(side, z);  // room for a whole mural
    for (float z = dice.Between(30, 60); z < length - 10; z += dice.Between(70, 120)) AddOutlet(side, z);
    for (float z = dice.Between(4, 14); z < length - 12; z += dice.Between(38, 54))
      if (kind != 2 || std::abs(z - bridge) > 16) AddRiverHouse(z, float(side) * dice.Between(50, 58));  // trains need room
    for (float z = dice.Between(40, 90); z < length - 10; z += dice.Between(100, 150)) {
      SetOrigin(z, float(side) * 35.5f);
      AddBillboard(5.5f, {12, 5}, dice.Next());
    }
  }
  for (int i = 0; i < 7; ++i) {
    const int side = dice.Chance(0.5f) ? 1 : -1;
    const float height = dice.Between(9, 15), d = float(side) * dice.Between(35, 40), z = dice.Between(8, length - 8);
    AddPalm(z, d, height);
  }
}

void PieceMaker::AddDocksProps() {
  const float crane = LandmarkZ(0.5f);
  const bool isTerminal = seed / 64 == 3;  // the third variant; the others have cranes, one of which loses its load
  if (isTerminal) AddGrainTerminal(crane);
  else AddCrane(crane, 1);
  AddShip(length * 0.45f);
  for (float z = 12; z < length - 6; z += 14) {
    const bool isFree = std::abs(z - crane) > 20;
    if (dice.Chance(0.85f) && (isFree || !isTerminal)) AddContainers(z, -16.5f, /*across=*/3, 2 + dice.Pick(3));
    if (isFree && dice.Chance(0.6f)) AddContainers(z, 17.5f, /*across=*/2, 1 + dice.Pick(3));
  }
  for (float z = 16; z < length; z += 40)
    if (!isTerminal || std::abs(z - crane) > 44) AddContainers(z, -34, /*across=*/4, /*maxStack=*/5);
  for (float z = dice.Between(20, 50); z < length - 10; z += dice.Between(90, 130))
    if (std::abs(z - crane) > 34) AddStackCrane(z);
  PlaceEvery(45, 90, [&](float z) { AddLightMast(z, -29, 27); });
  PlaceEvery(10, 20, [&](float z) {
    SetOrigin(z, 12.2f);
    props.Column(Vector3(0), 0.2f, 0.2f, 1, 6, {0xE2B22C, Surface::Hazard});
  });
  PlaceEvery(30, 40, [&](float z) { AddLampPost(z, -1, 12.4f, 11, 0xE8EEF2, /*lit=*/false); });
}

static const char* NeonWord(int letters, uint32_t choice) {
  static constexpr const char* words[][4] = {{"BAR", "GYM", "SPA", "PHO"}, {"CLUB", "FOOD", "TAXI", "ROCK"},
      {"HOTEL", "DINER", "RAMEN", "DISCO"}, {"ARCADE", "CINEMA", "CASINO", "GARAGE"}};
  return words[letters - 3][choice % 4];
}

// A letter of neon tubes that faces the drivers on the street. base: middle of the letter's lower edge
void PieceMaker::AddNeonLetter(char letter, const Vector3& base, uint32_t color, float height) {
  const float tube = height > 2 ? 0.15f * height : 0.3f, unit = height / 14;
  const auto toPlane = [&](Vector2 p) { return Vector2((p.x - 5) * unit, height - p.y * unit); };
  DrawLetter(letter, toPlane, tube / 2, [&](const std::array<Vector2, 4>& corners) {
    const auto corner = [&](int i) { return base + Vector3(corners[size_t(i)], 0); };
    props.Quad(corner(0), corner(1), corner(2), corner(3), {color, Surface::Glow});
  });
}

// Awnings over the shops of a house that begins at `z`, no wider than the shops.
void PieceMaker::AddAwnings(int side, float z, float houseLength) {
  constexpr float shopWidth = 7, width = 6, overhang = 1.5f, bottom = 2.9f, top = 3.6f;  // m; surface.frag draws the shops
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0x8A3A5C};
  const uint32_t cloth = cloths[dice.Pick(5)];
  const float s = float(side);
  SetOrigin(z + houseLength / 2, s * houseDistance);
  for (float from = 0; from + shopWidth <= houseLength; from += shopWidth) {
    if (dice.Chance(0.4f)) continue;
    for (int stripe = 0; stripe < 3; ++stripe) {
      const float a = s * (houseLength / 2 - from - 0.5f - float(stripe) * width / 3), b = a - s * width / 3;
      const Brush brush{stripe % 2 ? 0xEFE6D4 : cloth, Surface::Leaves, .6f};
      const Vector3 edge(-s * overhang, bottom, 0), hem(-s * overhang, bottom - 0.35f, 0), wall(0, top, 0), first(0, 0, a),
          last(0, 0, b);
      props.Quad(edge + first, wall + first, wall + last, edge + last, brush);
      props.Quad(hem + first, edge + first, edge + last, hem + last, brush);
    }
  }
}

// Piers between the shops of a house that begins at `z`, and things in front of the shop windows. Uses random numbers of its own,
// so that the rest of the road stays as it is.
void PieceMaker::AddShopFronts(int side, float z, float houseLength, uint32_t color) {
  constexpr float shopWidth = 7, height = 4.4f;  // m; surface.frag draws the shops
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0xEFE6D4};
  Dice ownDice(int32_t(seed * 977 + uint32_t(z) * 2 + uint32_t(side > 0)));
  const float s = float(side);
  const Brush pier{Mix(color, 0xE8DCC8, 0.25f)}, wood{0x6A4C38}, leaves{0x4A7048, Surface::Leaves};
  SetOrigin(z + houseLength / 2, s * houseDistance);
  for (float from = 0; from <= houseLength; from += shopWidth) {
    const float edge = s * (houseLength / 2 - from);
    props.Box(Vector3(0, 0, edge), Vector3(0.7f, height, 0.6f), pier);
    if (from + shopWidth > houseLength) break;
    const float middle = edge - s * shopWidth / 2, frontX = -s * 1.1f;
    const uint32_t cloth = cloths[ownDice.Pick(5)];
    switch (ownDice.Pick(6)) {
      case 0:  // a hedge
        props.Box(Vector3(frontX, 0, middle), Vector3(0.6f, 0.45f, 5), wood);
        props.Box(Vector3(frontX, 0.45f, middle), Vector3(0.5f, 0.6f, 4.9f), leaves);
        break;
      case 1:  // parasols
        for (float offset : {-1.7f, 1.7f}) {
          props.Column(Vector3(frontX, 0, middle + offset), 0.07f, 0.07f, 2.4f, 3, wood, /*capped=*/false);
          props.Column(
              Vector3(frontX, 2.2f, middle + offset), 1.1f, 0.05f, 0.5f, 6, {cloth, Surface::Leaves, .6f}, /*capped=*/false);
        }
        break;
      case 2:  // a sign that hangs out over the pavement
        props.Box(Vector3(-s * 1.25f, 4.8f, edge), Vector3(2, 0.9f, 0.14f),
            {cloth, Surface::Sign, SignNumber(Board::Advert, ownDice.Next())}, wood);
        break;
      case 3:  // crates with fruit
        props.Box(Vector3(-s * 0.7f, 0, middle), Vector3(0.9f, 0.8f, 3.8f), wood, {cloth});
        break;
      default: break;
    }
  }
}

// A vertical neon sign that is readable from both directions.
void PieceMaker::AddNeonSign(int side, float z, int letters, uint32_t light) {
  constexpr float bottom = 8.8f;  // m; leaves room for the camera when a car flies from a ramp onto the pavement
  SetOrigin(z, float(side) * 14.6f, /*onGround=*/false);
  const Vector3 base = props.ToMeshSpace(Vector3(-float(side) * 1.3f, bottom, 0));
  const float yaw = props.Yaw();
  props.SetOrigin(base, yaw);
  props.Box(Vector3(0), Vector3(2.4f, float(letters) * 1.9f + 0.5f, 0.4f), {Mix(0x1A1C28, light, 0.3f)}, {0x1A1C28});
  const char* const word = NeonWord(letters, seed + uint32_t(z - 4));
  for (int i = 0; i < letters; ++i) {
    const float height = .4f + float(letters - 1 - i) * 1.9f;
    const uint32_t color = Shade(light, std::min(1.f, dice.Between(0.8f, 1.6f)));  // some letters have faded
    for (const float rotation : {0.f, Pi}) {
      props.SetOrigin(base, yaw + rotation);
      AddNeonLetter(word[i], Vector3(0, height, -0.22f), color);
    }
  }
}

// Houses along the street with side streets between them, and more houses behind.
void PieceMaker::AddHouseRows() {
  static const uint32_t glass[] = {0x3C5878, 0x50607E, 0x2F4A66, 0x6A5E70, 0x7C6A66},
                        stone[] = {0x9A6450, 0xB49A7C, 0x7E8C88, 0xA88468, 0x8C5A54},
                        neon[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C};
  struct House {
    float side, z, length;
  };
  std::vector<House> backRow;  // shows over low houses and in side streets
  float lengthFactor = 1;      // short houses follow a tight bend
  if (shape == Shape::S) lengthFactor = .7f;
  else if (sweep) lengthFactor = .5f;
  for (int side : {-1, 1}) {
    float z = 0;
    while (z < length - 10) {
      float houseLength = dice.Between(20, 34) * lengthFactor;
      float height = dice.Between(0, 88);
      const bool isLow = height < 30;  // lets the sky in
      if (isLow) height = 7.5f + height / 5;
      if (z + houseLength > length) houseLength = length - z;
      float width = dice.Between(20, 30);
      const bool isStone = dice.Chance(isLow ? 0.7f : 0.35f), hasSign = !isLow && dice.Chance(0.6f);
      if (isLow) backRow.push_back({float(side), z + houseLength / 2, houseLength + 14});
      const float shift = shape == Shape::S ? .7f : 0;  // m; straight houses would stand too far off in a tight bend
      SetOrigin(z + houseLength / 2, float(side) * (houseDistance - shift + width / 2));
      const uint32_t color = isStone ? stone[dice.Pick(5)] : glass[dice.Pick(5)];
      AddTownHouse({width, height, houseLength - 1.5f}, color, isStone, hasSign ? 0 : 1.6f * float(dice.Pick(3)));
      AddShopFronts(side, z + 0.75f, houseLength - 1.5f, color);
      if (dice.Chance(0.45f)) AddAwnings(side, z + 0.75f, houseLength - 1.5f);
      if (hasSign) {
        const int letters = 3 + dice.Pick(4);
        AddNeonSign(side, z + 4, letters, neon[dice.Pick(4)]);
      }
      z += houseLength;
      if (!dice.Chance(0.25f)) continue;
      constexpr int blocks = 6;  // barriers across a side street, 2 m each
      backRow.push_back({float(side), z + blocks, 37});
      for (int block = 0; block < blocks; ++block) {
        SetOrigin(z + 2 * float(block) + 1, float(side) * 13.9f);
        props.Box(Vector3(0), Vector3(0.6f, 1, 1.9f), {block % 2 ? 0xEDEAE2u : 0xD8402Cu});
      }
      z += 2 * blocks;
    }
  }
  for (const auto& [side, z, houseLength] : backRow) {
    const uint32_t color = glass[dice.Pick(5)];
    const float height = dice.Between(14, 30), d = side * dice.Between(64, 76);
    AddTower(z, d, {30, height, houseLength}, color, /*lit=*/0.45f);
  }
}

void PieceMaker::AddDowntownProps() {
  AddHouseRows();
  PlaceEvery(10, 20, [&](float z) {
    for (int side : {-1, 1}) AddLampPost(z, side, 9.4f, 8, 0xFFCF8A, /*lit=*/true);
  });
  PlaceEvery(20, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      const float crown = dice.Between(2.8f, 3.7f);
      if (IsCovered(z)) continue;
      AddTree(z, s * 11.2f, crown);
      SetOrigin(z + 5, s * 9.2f);
      props.Column(Vector3(0), 0.14f, 0.12f, 0.9f, 4, {0x2C3038}, /*capped=*/false);
    }
  });
  const float landmark = LandmarkZ(0.55f);
  switch (coverTo > 0 ? 0 : PickKind(3)) {
    case 0: AddSkywalk(landmark); break;
    case 1: AddLanterns(std::max(landmark - 24, 6.f)); break;
    default: AddStreetGate(landmark);
  }
  AddGantry(LandmarkZ(0.25f), 0x39424C, /*signs=*/2);
}

void PieceMaker::AddFreewayProps() {
  AddReflectors(9.72f, 0.95f);
  const float crossing = LandmarkZ(0.85f);
  if (shape == Shape::Crest || (!sweep && crossing == length * 0.85f)) {  // not where LandmarkZ avoids an obstacle
    if (PickKind(3) == 0) AddOverpass(crossing, /*height=*/8.2f, /*ground=*/-3);
    if (PickKind(3) == 1) AddRailway(crossing, /*height=*/8.6f, /*ground=*/-3);
  }
  AddGantry(LandmarkZ(0.7f), 0x8A8F94, /*signs=*/3);  // not in front of a start's arch
  PlaceEvery(10, 40, [&](float z) { AddLampPost(z, -1, 9.75f, 11, 0xF2EBDC, /*lit=*/false); });
  PlaceEvery(10, 20, [&](float z) {
    SetOrigin(z, 11.4f);
    props.Box(Vector3(0), Vector3(0.16f, 1.2f, 0.16f), {0xF2EEE4}, {0xD8402C});
  });
  for (int i = 0; i < 44; ++i) {
    int side = i % 2 ? 1 : -1;
    float z = dice.Between(4, length - 4), d = float(side) * (side > 0 ? dice.Between(12.5f, 44) : dice.Between(29, 90));
    if (i % 9 == 0) AddPalm(z, d, dice.Between(8, 13));
    else if (i % 5 == 0) AddCactus(z, d, dice.Between(3, 6));
    else {
      SetOrigin(z, d);
      float size = dice.Between(0.8f, 2.4f);
      Brush brush{0xA5704E, Surface::Strata};
      if (i % 4) brush = {i % 3 ? 0x64764Au : 0x8A8C50u, Surface::Leaves};  // a bush
      props.Rock(Vector3(0, -0.2f, 0), Vector3(size * 1.5f, size, size * 1.4f), dice.Next(), brush);
    }
  }
  for (int i = 0; i < 3; ++i) {  // table mountains
    float height = dice.Between(38, 70);
    const float d = (i % 2 ? 1.f : -1.f) * dice.Between(170, 270), z = dice.Between(20, length - 20);
    props.SetOrigin(At(z, d, 4));
    props.Rock(Vector3(0), Vector3(height * 1.7f, height * 0.5f, height * 1.5f), dice.Next(), {0xA87850, Surface::Ground});
    props.Column(Vector3(0, height * 0.3f, 0), height * 0.52f, height * 0.44f, height * 0.5f, 9, {0xA8623F, Surface::Strata});
  }
  SetOrigin(length * 0.22f, 21);
  AddBillboard(7, {12, 5}, seed);
  AddWires(27.5f, 10);
  if (PickKind(2)) AddRoadsideStop(length * 0.45f, -44);
  else
    for (int i = 0; i < 4; ++i) AddWindTurbine(length * (0.15f + 0.24f * float(i)), i % 2 ? 66 : 104);
}

// Pipes on frames beside the road.
void PieceMaker::AddPipeRow(const Brush& rust, const Brush& pale, const Brush& steel) {
  for (float z = 0; z < length; z += 20)
    for (int i = 0; i < 3; ++i) {
      float d = -15 - 1.5f * float(i), h = 3.4f + 0.9f * float(i % 2);
      props.SetOrigin(Vector3(0));
      props.Pipe(At(z, Widened(d, HalfWidth(z)), h), At(z + 20, Widened(d, HalfWidth(z + 20)), h), 0.55f, 8, i == 1 ? rust : pale);
    }
  PlaceEvery(10, 20, [&](float z) {
    SetOrigin(z, -16.5f);
    for (float x : {-1.9f, 1.9f}) props.Beam(Vector3(x, 0, 0), Vector3(x, 2.7f, 0), 0.34f, steel);
    props.Beam(Vector3(-2.2f, 2.6f, 0), Vector3(2.2f, 2.6f, 0), 0.34f, steel);
    AddLampPost(z, 1, 12.2f, 8, 0xFFD08A, /*lit=*/true);
  });
}

// Pipes across the road.
void PieceMaker::AddPipeBridge(float z, const Brush& rust, const Brush& pale, const Brush& steel) {
  constexpr float height = 12;  // m
  const float extraWidth = ExtraWidth(z);
  SetOrigin(z, 0, /*onGround=*/false);
  for (float x : {-13.5f - extraWidth, 14 + extraWidth})
    for (float w : {-2.f, 2.f}) {
      props.Beam(Vector3(x, 0, w), Vector3(x, height + 2.4f, w), 0.45f, steel);
      AddSolidBox(Vector3(x, 0, w), Vector3(0.5f, 8, 0.5f));
    }
  for (float w : {-2.f, 2.f}) props.Beam(Vector3(-18, height, w), Vector3(20, height, w), 0.4f, steel);
  for (int i = 0; i < 3; ++i) {
    const Brush& brush = i == 1 ? pale : rust;
    float w = float(i) * 1.4f - 1.4f;
    props.Pipe(Vector3(-20, height + 0.8f, w), Vector3(24, height + 0.8f, w), 0.6f, 8, brush);
    for (float end : {-20.f, 24.f}) props.Column(Vector3(end, 0, w), 0.6f, 0.6f, height + 1.4f, 8, brush);
  }
  piece.bridges.push_back({z, height + 2});
}

void PieceMaker::AddTank(float z, float d, uint32_t color) {
  SetOrigin(z, d);
  float radius = dice.Between(7, 10), height = dice.Between(9, 17);
  props.Column(Vector3(0), radius, radius, height, 14, {color, Surface::Ribbed}, /*capped=*/true);
  props.Column(Vector3(0, height, 0), radius, 0.2f, 1.8f, 14, {0xD3CBB4}, /*capped=*/false);
}

// A chimney with red rings and steam.
void PieceMaker::AddChimney(float z, float d) {
  SetOrigin(z, d);
  float height = dice.Between(34, 58);
  props.Column(Vector3(0), 2.4f, 1.5f, height, 10, {0xBDB59C});
  for (int ring = 1; ring < 4; ++ring)
    props.Column(Vector3(0, height - 2.6f * float(ring) * 2, 0), 1.95f, 1.9f, 2.4f, 10, {0xC4472D}, /*capped=*/false);
  for (int puff = 0; puff < 4; ++puff)
    props.Puff(Vector3(float(puff) * 4.5f, height + 3 + float(puff) * 3.8f, float(puff)), Vector3(5.5f + 2.8f * float(puff)),
        dice.Next(), {0xEAE0CC, Surface::Leaves, .5f});
}

// Factory halls in the background, so that the land there isn't bare.
void PieceMaker::AddFactoryHalls(int side) {
  for (float z = dice.Between(0, 30); z < length - 40; z += dice.Between(50, 80)) {
    const float height = dice.Between(9, 16), depth = dice.Between(30, 44);
    constexpr float width = 26;
    const uint32_t color = dice.Chance(0.4f) ? 0xA8603Cu : 0x9A9A8Cu;
    SetOrigin(z + depth / 2, float(side) * dice.Between(62, 76));
    props.Box(Vector3(0), Vector3(width, height, depth), {color, Surface::Ribbed}, {Shade(color, 0.7f)});
    for (float w = 5 - depth / 2; w < depth / 2 - 3; w += 9)
      props.Box(Vector3(0, height, w), Vector3(width, 2.6f, 3), {Shade(color, 0.8f)});
    props.Box(Vector3(float(-side) * width / 2, height - 3.4f, 0), Vector3(0.3f, 1.3f, depth - 6), {0xFFC27A, Surface::Glow});
  }
}

void PieceMaker::AddIndustryProps() {
  const Brush rust{0xC4622D}, pale{0xBDB59C}, steel{0x56605C};
  AddReflectors(11.9f, 0.9f);
  AddPipeRow(rust, pale, steel);
  // room: m to keep free on both sides of a railway
  const float landmark = LandmarkZ(0.55f), room = !sweep && PickKind(3) == 2 ? 18 : 0;
  switch (PickKind(sweep ? 2 : 3)) {
    case 0: AddPipeBridge(landmark, rust, pale, steel); break;
    case 1: AddConveyorGallery(landmark, {-52, 9}, {52, 24}, 0xB8602C); break;
    default: AddRailway(landmark, /*height=*/11.5f, /*ground=*/0);
  }
  for (float z = 20; z < length - 30; z += 84) {
    if (std::abs(z - landmark) >= room) AddRefinery(z, 18);
    if (std::abs(z + 40 - landmark) >= room) AddRefinery(z + 40, -24);
  }
  const SweepCentre sweepCentre = FindSweepCentre();
  if (!sweep) AddCoolingTower(length * 0.35f, dice.Chance(0.5f) ? 120.f : -130.f);
  for (int i = 0; i < 3; ++i) AddTank(46 + float(i) * 62, 34, i % 2 ? 0xC4622D : 0xD3CBB4);
  for (int i = 0; i < 2; ++i) AddChimney(40 + float(i) * length / 2, -48 - dice.Between(0, 20));
  for (int side : {-1, 1})
    if (float(side) != sweepCentre.side) AddFactoryHalls(side);
  const float flareD = dice.Chance(0.5f) ? 46.f : -44.f, flareZ = dice.Between(20, length - 20);
  AddFlare(flareZ, flareD);
  for (float z = dice.Between(10, 30); z < length - 10; z += 22)
    if (sweepCentre.side <= 0) AddStorageBall(z, 50);
}

static constexpr uint32_t quarryStone = 0xA8865C;

void PieceMaker::AddQuarryProps() {
  for (int i = 0; i < 14; ++i) {
    float s = dice.Chance(0.5f) ? 1.f : -1.f, size = dice.Between(0.8f, 3.4f);
    const float d = s * dice.Between(13.5f, 17), z = dice.Between(4, length - 4);
    SetOrigin(z, d);
    props.Rock(Vector3(0, -0.2f, 0), Vector3(size * 1.3f, size, size), dice.Next(), {quarryStone, Surface::Strata});
  }
  AddMarkers(9.8f);
  // Not over the approach to a ramp, nor where a race starts, since a gunship may pose there.
  if (shape != Shape::Jump && !IsStartOrEnd()) {
    const float landmark = LandmarkZ(0.75f);
    if (PickKind(3) == 0) AddNaturalArch(landmark, 15, {0xB07A4C, Surface::Strata});
    else AddConveyor(landmark);
  }
  AddQuarrySite();
  AddDumpTruck(length * 0.28f, -24);
  if (PickKind(2)) AddPond(length * 0.5f, -25);
  else AddDumpTruck(length * 0.62f, -28);
  PlaceEvery(50, 100, [&](float z) { AddLightMast(z, -32, 16); });
}

// Equipment beside the road, so that the player passes more than sand. Uses random numbers of its own, so that the rest of the road
// stays as it is.
void PieceMaker::AddQuarrySite() {
  static constexpr uint32_t coats[] = {0x2F7F9C, 0xE8E2D2, 0xD8572A, 0x3F8A5C};
  Dice ownDice(int32_t(seed * 613 + 7));
  const Brush steel{0x4D5560}, rubber{0x24262A, Surface::Ribbed}, white{0xEDE8DC};
  for (int side : {-1, 1})
    for (float z = ownDice.Between(6, 20); z < length - 14; z += ownDice.Between(17, 30)) {
      const float s = float(side);
      const Brush coat{coats[ownDice.Pick(4)]};
      const int kind = ownDice.Pick(6);
      float distance = 15.6f;  // behind turrets and arrows
      if (kind < 2) distance = 14.4f;
      else if (kind == 2) distance = 16.6f;
      SetOrigin(z, s * distance);
      switch (kind) {
        case 0:  // tyres in a long row
        case 1:
          props.Box(Vector3(0, -0.3f, 0), Vector3(0.9f, 1.3f, 11), rubber);
          props.Box(Vector3(0, 0.35f, 0), Vector3(1, 0.3f, 11.1f), kind == 0 ? white : Brush{0xC8402E});
          break;
        case 2:  // the foreman's hut
          props.Box(Vector3(0, -0.5f, 0), Vector3(2.6f, 3.4f, 7), coat, white);
          props.Box(Vector3(0, 1.2f, 0), Vector3(2.7f, 0.9f, 5.4f), {0x22303C});
          break;
        case 3:  // barrels
          for (float w : {-1.1f, 0.f, 1.1f}) props.Column(Vector3(w * 0.3f, -0.2f, w), 0.45f, 0.45f, 1.35f, 7, coat);
          break;
        case 4:  // pipes
          for (Vector2 position : {Vector2(-0.7f, 0.4f), Vector2(0.7f, 0.4f), Vector2(0, 1.5f)})
            props.Pipe(Vector3(position, -4), Vector3(position, 4), 0.65f, 7, coat, /*capped=*/true);
          break;
        default:  // a warning board
          for (float w : {-1.6f, 1.6f}) props.Beam(Vector3(0, -0.5f, w), Vector3(0, 2.2f, w), 0.16f, steel);
          props.Box(Vector3(0, 1.1f, 0), Vector3(0.14f, 1.1f, 4.4f), {0xF0B429, Surface::Hazard, 1}, steel);
      }
    }
}

// A conveyor with stones across the road, and two heaps.
void PieceMaker::AddConveyor(float z) {
  const Brush steel{0x4D5560}, yellow{0xF0B429}, belt{0x2A2C30}, stones{quarryStone, Surface::Ground};
  constexpr float startX = -30, endX = 48, bayLength = 6, side = 1.3f, rail = .9f;  // m
  const auto pointOn = [](float x, float height, float w) { return Vector3(x, 14.9f + x * 0.18f + height, w); };
  SetOrigin(z, 0, /*onGround=*/false);
  for (float w : {-side, side}) {
    for (float height : {-rail, rail}) props.Beam(pointOn(startX, height, w), pointOn(endX, height, w), 0.35f, yellow);
    for (float x = startX; x < endX; x += bayLength) {
      props.Beam(pointOn(x, -rail, w), pointOn(x + bayLength / 2, rail, w), 0.25f, yellow);
      props.Beam(pointOn(x + bayLength / 2, rail, w), pointOn(x + bayLength, -rail, w), 0.25f, yellow);
    }
  }
  props.Quad(
      pointOn(endX, -0.4f, -side), pointOn(endX, -0.4f, side), pointOn(startX, -0.4f, side), pointOn(startX, -0.4f, -side), belt);
  props.Beam(pointOn(startX, 0, 0), pointOn(endX, 0, 0), 0.8f, stones);
  for (float x : {-20 - ExtraWidth(z), -12.5f - ExtraWidth(z), 12.5f + ExtraWidth(z)})
    for (float w : {-1.6f, 1.6f}) props.Beam(Vector3(x + w, -0.5f, w * 1.6f), pointOn(x, -rail, w * 0.8f), 0.5f, steel);
  for (float offset : {0.f, 14.f}) {
    SetOrigin(z + offset, startX);
    props.Column(Vector3(0, -0.3f, 0), 8, 0.3f, 5.6f, 12, {0xE0AE68, Surface::Ground}, /*capped=*/false);
  }
}

// A loaded dump truck that faces along the road.
void PieceMaker::AddDumpTruck(float z, float d) {
  const Brush steel{0x4D5560}, yellow{0xF0B429}, tyre{0x2A2C30}, glass{0x22303C}, stone{quarryStone, Surface::Ground};
  SetOrigin(z, d);
  props.Box({0, 1.2f, .2f}, {2.8f, 1.2f, 9}, steel);
  for (float x : {-2.1f, 2.1f})
    for (float w : {-2.6f, 3.1f}) {
      props.Pipe({x - .6f, 1.45f, w}, {x + .6f, 1.45f, w}, 1.45f, 14, tyre, /*capped=*/true);
      props.Pipe({x - .65f, 1.45f, w}, {x + .65f, 1.45f, w}, .7f, 10, yellow, /*capped=*/true);
    }
  props.Box({0, 2.4f, 3.7f}, {4.8f, 1, 2.2f}, yellow);
  props.Box({-1, 3.4f, 3.4f}, {2.2f, 1.7f, 1.6f}, yellow);
  props.Box({-1, 3.8f, 3.4f}, {2.3f, .9f, 1.7f}, glass);
  // The skip: higher at its front, and open at the back.
  const auto corner = [](float x, float y, float w) { return Vector3(x * 2.8f, y, w); };
  constexpr float back = -5.4f, front = 2.2f, frontBottom = 2.6f, backBottom = 3.6f, backTop = 4.9f, frontTop = 5.3f;  // m
  props.Quad(
      corner(1, backBottom, back), corner(1, backTop, back), corner(1, frontTop, front), corner(1, frontBottom, front), yellow);
  props.Quad(
      corner(-1, frontBottom, front), corner(-1, frontTop, front), corner(-1, backTop, back), corner(-1, backBottom, back), yellow);
  props.Quad(corner(1, frontBottom, front), corner(1, frontTop, front), corner(-1, frontTop, front), corner(-1, frontBottom, front),
      yellow);
  props.Quad(corner(-1, backBottom, back), corner(-1, backTop, back), corner(1, backTop, back), corner(1, backBottom, back), stone);
  props.Quad(corner(1, backBottom, back), corner(1, frontBottom, front), corner(-1, frontBottom, front),
      corner(-1, backBottom, back), steel);
  props.Quad(corner(-1, backTop, back), corner(-1, frontTop, front), corner(1, frontTop, front), corner(1, backTop, back), stone);
  props.Rock({0, 4.8f, -1.6f}, {4.6f, 1.5f, 6}, 5, {quarryStone, Surface::Strata});
  props.Box({0, 5.3f, 3.2f}, {5.6f, .25f, 2.4f}, yellow);  // shields the cab
}

// A sign of letters on a frame, as high as a car is long, so that it is readable from a freeway above the roofs.
void PieceMaker::AddRoofSign(const Vector3& centre) {
  static constexpr std::string_view words[] = {"HOTEL", "VEXA", "RADIO", "STAR", "LUX", "PALACE", "MOTOR", "NOVA"};
  static constexpr uint32_t lights[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C, 0xF6E6C0};
  constexpr float height = 4.4f, step = 4.8f;  // m
  const std::string_view word = words[dice.Pick(int(std::size(words)))];
  const uint32_t light = lights[dice.Pick(5)];
  const float width = step * float(word.size());
  const Brush steel{0x3A3F48};
  for (const float h : {1.f, 6.2f})
    props.Beam(centre + Vector3(-width / 2, h, 0.4f), centre + Vector3(width / 2, h, 0.4f), 0.25f, steel);
  for (size_t i = 0; i < word.size(); ++i) {
    const float x = (float(i) + 0.5f) * step - width / 2;
    props.Beam(centre + Vector3(x, 0, 0.4f), centre + Vector3(x, 6.2f, 0.4f), 0.25f, steel);
    AddNeonLetter(word[i], centre + Vector3(x, 1.3f, 0), light, height);
  }
}

// A house that is seen from above, so that the things on its roof matter. groundHeight, roofHeight: relative to the road, m
void PieceMaker::AddRoofHouse(float z, float d, float groundHeight, float roofHeight) {
  static constexpr uint32_t walls[] = {0xC07A5C, 0x8E6C84, 0xD2A27C, 0x6F7C9C, 0xA85E54, 0xB9A08C};
  const uint32_t color = walls[dice.Pick(6)];
  const float width = dice.Between(14, 20), depth = dice.Between(12, 22), height = roofHeight - groundHeight;
  const Brush face{color, Surface::Facade, dice.Between(0.55f, 1), 0.4f}, trim{Mix(color, 0xF4E2C8, 0.6f)}, top{0x8A7C80},
      metal{0xB0A8A4};
  props.SetOrigin(At(z, Widened(d, HalfWidth(z)), groundHeight), Heading(z));
  props.Box(Vector3(0), Vector3(width, height, depth), face, top);
  props.Box(Vector3(0, height - 0.2f, 0), Vector3(width + 0.9f, 1, depth + 0.9f), trim, top);
  if (roofHeight > 6) props.Box(Vector3(0, height - 5.2f, 0), Vector3(width + 0.5f, 0.5f, depth + 0.5f), trim);
  const float s = dice.Chance(0.5f) ? 1.f : -1.f;
  const Vector3 roofCentre(0, height + 0.6f, 0);
  // Signs are rare, and only stand on roofs that are seen from the road.
  switch (roofHeight > -4 && dice.Chance(0.16f) ? 0 : 1 + dice.Pick(4)) {
    case 1: {  // a tank on legs
      const Vector3 tankBase = roofCentre + Vector3(s * width * 0.2f, 0, 0);
      props.Beam(tankBase, tankBase + Vector3(0, 2.6f, 0), 2, {0x4C4044});
      props.Column(tankBase + Vector3(0, 2.5f, 0), 2, 2, 3.6f, 6, {0x8A5F48}, /*capped=*/false);
      props.Column(tankBase + Vector3(0, 6.1f, 0), 2.3f, 0.1f, 1.4f, 6, {0x5A4A44}, /*capped=*/false);
      break;
    }
    case 0: AddRoofSign(roofCentre - Vector3(0, 0, depth * 0.4f)); break;
    case 2:  // a recessed top floor
      props.Box(roofCentre, Vector3(width * 0.6f, 4, depth * 0.6f), face, top);
      props.Beam(roofCentre + Vector3(0, 4, 0), roofCentre + Vector3(0, 10, 0), 0.25f, {0x4C4044});
      props.Box(roofCentre + Vector3(0, 10, 0), Vector3(0.5f, 0.5f, 0.5f), {0xFF3020, Surface::Glow});
      break;
    case 3: AddBillboard(4, {11, 4.6f}, dice.Next()); [[fallthrough]];
    default:  // air conditioning
      for (int i = 0; i < 2; ++i)
        props.Box(roofCentre + Vector3(s * (float(i) * 3.4f - 3), 0, depth * 0.2f), Vector3(2.4f, 1.5f, 2), metal);
  }
}

void PieceMaker::AddRaisedFreewayProps() {
  const Brush concrete{0xB8ACA8, Surface::Concrete};
  const bool isOpen = shape != Shape::Tunnel && rampEnd == 0;
  const int landmark = isOpen && !sweep ? PickKind(3) : -1;
  float crossing = -99;  // none
  if (landmark == 0 || landmark == 2) crossing = shape == Shape::Crest ? LandmarkZ(0.82f) : length * 0.82f;
  if (landmark == 0) AddOverpass(crossing, /*height=*/9.5f, /*ground=*/-26);
  if (landmark == 1 && shape != Shape::Fork && shape != Shape::Crest)
    AddTiedArch(length * 0.55f, dice.Chance(0.5f) ? 0xC8502F : 0x2F7F86);
  if (landmark == 2) AddRailway(crossing, /*height=*/9.5f, /*ground=*/-26);
  PlaceEvery(10, 20, [&](float z) {
    for (int side : {-1, 1}) AddLampPost(z, side, 9.75f, 9, 0xFFD9A0, /*lit=*/true);
  });
  PlaceEvery(20, 40, [&](float z) {
    props.SetOrigin(At(z, 0, -26));
    props.Box(Vector3(0), Vector3(4, 23, 2.4f), concrete);
  });
  AddReflectors(9.72f, 0.75f);
  AddGantry(LandmarkZ(0.4f), 0x5A5A66, /*signs=*/3);
  const size_t houses = piece.scenery->triangles.size();
  const SweepCentre sweepCentre = FindSweepCentre();
  for (int side : {-1, 1}) {
    const float s = float(side);
    for (float z = 8; z < length; z += 28) {
      const float roof = dice.Between(-13, -3), d = s * dice.Between(22, 26);
      AddRoofHouse(z, d, /*groundHeight=*/-25, roof);
    }
    const auto isFree = [&](float z) { return s != sweepCentre.side || std::abs(z - sweepCentre.z) > 60; };
    for (float z = 12; z < length; z += 40) {
      if (!isFree(z)) continue;
      const float roof = dice.Between(-4, std::abs(z - crossing) < 20 ? 2 : 17), d = s * dice.Between(46, 54);
      AddRoofHouse(z, d, /*groundHeight=*/-25, roof);
    }
    for (float z = 22; z < length; z += 40) {
      if (!isFree(z)) continue;
      props.SetOrigin(At(z, s * dice.Between(94, 106), -25));
      const Brush wall{Mix(0x5C5A7C, 0x98787C, dice.Between(0, 1)), Surface::Facade, dice.Between(0, 1), 0.3f};
      props.Box(Vector3(0), Vector3(26, dice.Between(16, 74), 26), wall, {0x8A7C80});
    }
  }
  // Cars that fall off land on the houses, so that the camera never gets inside one.
  AppendTriangles(*piece.outside, *piece.scenery, houses);
}

void PieceMaker::AddTunnelProps() {
  for (float z = -1.5f * lampSpacing; z < length + 2 * lampSpacing; z += lampSpacing)
    for (float d : {-5.f, 5.f})
      piece.lamps.push_back(
          {At(z, d * HalfWidth(z) / halfRoadWidth, style.lampHeight - 0.7f), LinearLight(style.lampColor) * 4.6f, /*range=*/15});
  PlaceEvery(lampSpacing / 2, lampSpacing, [&](float z) {
    SetOrigin(z, 0, /*onGround=*/false);
    for (float d : {-5.f, 5.f})
      props.Box(Vector3(d * HalfWidth(z) / halfRoadWidth, style.lampHeight - 0.2f, 0), Vector3(0.6f, 0.2f, 3.6f),
          {0xFFC98A, Surface::Glow});
  });
  PlaceEvery(20, 20, [&](float z) {  // ribs
    props.SetOrigin(Vector3(0));
    for (int side : {-1, 1})
      for (int i = 1; i + 1 < int(style.right.size()); ++i)
        props.Beam(Corner(style, side, i, z), Corner(style, side, i + 1, z), 0.6f, {0xE4DCCC, Surface::Concrete});
    if (PickKind(3) > 0) return;
    // A third of the tunnels also have lines of light.
    const Brush light{Mix(0x2888FF, 0xFF3C9C, z / length), Surface::Glow};  // bent like the vault
    for (int side : {-1, 1})
      for (int i = 2; i + 1 < int(style.right.size()); ++i)
        props.Beam(Corner(style, side, i, z) - Vector3(0, 0.1f, 0.32f), Corner(style, side, i + 1, z) - Vector3(0, 0.1f, 0.32f),
            0.22f, light);
  });
  for (float d : {-9.1f, 9.1f})
    for (float h : {5.6f, 5.95f}) {
      props.SetOrigin(Vector3(0));
      for (float z = 0; z < length; z += 10)
        props.Pipe(At(z, Widened(d, HalfWidth(z)), h), At(z + 10, Widened(d, HalfWidth(z + 10)), h), 0.12f, 5, {0x4C525C});
    }
  PlaceEvery(30, 60, [&](float z) {  // emergency exits, at the foot of the wall
    float s = dice.Chance(0.5f) ? 1.f : -1.f;
    SetOrigin(z, s * 10, /*onGround=*/false);
    props.Box(Vector3(s * 0.1f, 0.3f, 0), Vector3(0.6f, 3.2f, 3), {0xE8ECE4});
    props.Box(Vector3(s * 0.05f, 0.3f, 0), Vector3(0.6f, 2.7f, 2.2f), {0x2FB070});
    props.Box(Vector3(0, 3.7f, 0), Vector3(0.6f, 0.6f, 1.8f), {0x1FB060, Surface::Glow});
  });
  float z = length * 0.5f;
  SetOrigin(z, 0, /*onGround=*/false);
  for (float d : {-3.f, 3.f}) {  // fans
    props.Pipe(Vector3(d, 6.3f, -1.8f), Vector3(d, 6.3f, 1.8f), 0.75f, 12, {0x9AA0A4}, /*capped=*/true);
    props.Pipe(Vector3(d, 6.3f, -1.85f), Vector3(d, 6.3f, 1.85f), 0.58f, 12, {0x2C3036}, /*capped=*/true);
    props.Pipe(Vector3(d, 6.3f, -1.9f), Vector3(d, 6.3f, 1.9f), 0.2f, 8, {0x9AA0A4}, /*capped=*/true);
  }
}

}  // namespace content
