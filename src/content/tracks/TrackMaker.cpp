#include "content/tracks/PieceMaker.h"
#include "engine/render/Display.h"

namespace content {

const char* NameOf(Shape shape) {
  static const char* const names[] = {
      "straight", "bendLeft", "bendRight", "S", "crest", "dip", "jump", "fork", "chicane", "narrow", "tunnel", "leap", "sweep"};
  static_assert(std::size(names) == size_t(Shape::Count));
  return names[int(shape)];
}

bool CanBeIn(Area area, Shape shape) { return shape != Shape::Leap || !StyleOf(area).closed; }

static float Smooth(float t) {
  t = std::clamp(t, 0.f, 1.f);
  return t * t * t * (t * (t * 6 - 15) + 10);
}

// Rises from 0 to 1 and falls back, level at both ends.
static float Bump(float t) {
  float a = std::clamp(t * (1 - t), 0.f, 0.25f);
  return 64 * a * a * a;
}

// Like Bump, for the depth of dips, but so level at the rims that fast cars don't fly out of a dip into the next bend.
static float Hollow(float t) {
  constexpr float round = .3f;  // share of its half, at the bottom
  const float aside = std::min(std::abs(2 * t - 1), 1.f);
  const float up = (std::hypot(aside, round) - round) / (std::hypot(1.f, round) - round);
  return (1 - up) * (1 - up);
}

static float Plateau(float z, float from, float to, float ramp) { return Smooth((z - from) / ramp) * Smooth((to - z) / ramp); }

static Piece EmptyPiece() {
  Piece piece{};
  for (Owned<Mesh>* mesh :
      {&piece.road, &piece.land, &piece.scenery, &piece.walls, &piece.aboveWalls, &piece.outside, &piece.roof, &piece.shade})
    mesh->reset(new Mesh);
  piece.shade->shadow.reset(new Mesh);
  return piece;
}

PieceMaker::PieceMaker(Area area, Area nextArea, Shape shape, uint32_t seed)
    : area(area),
      nextArea(nextArea),
      shape(shape),
      seed(seed * 64 + uint32_t(area) * 16 + uint32_t(shape)),
      ownSeed(seed),
      style(StyleOf(area)),
      next(StyleOf(nextArea)),
      dice(int32_t(this->seed)),
      piece(EmptyPiece()),
      props(*piece.scenery),
      hasNarrowRamp(shape == Shape::Leap || (shape == Shape::Jump && seed > variants)) {}

// Selects one of three rhythms, each to both sides. A car that steers fully gets round any of them; the widest comes first.
void PieceMaker::LayOutSweep() {
  struct Kind {
    std::vector<Sweep::Turn> turns;
    float climb;  // m
  };
  // An S; one long slide; and a bend that tightens: a driver who turns in too early is carried wide at its end
  static const Kind kinds[variants] = {{{{50, 108}, {-50, 108}, {0, 125}}, 4}, {{{-62, 118}, {72, 90}, {0, 150}}, -5},
      {{{-56, 118}, {16, 140}, {70, 78}, {0, 150}}, 3}};
  const Kind& kind = kinds[int(ownSeed - 1) % variants];
  const float side = int(ownSeed) > variants ? -1.f : 1.f;
  std::vector<Sweep::Turn> turns = kind.turns;
  for (Sweep::Turn& turn : turns) turn.to *= side;
  sweep.emplace(turns);
  length = sweep->Length();
  drift = 0;
  swing = turns.front().to;  // only says to which side it begins
  climb = area == Area::River || area == Area::Docks || area == Area::Ice ? 0 : kind.climb * side;
}

void PieceMaker::LayOut() {
  bool level = area == Area::River || area == Area::Docks;
  drift = dice.Between(6, 14) * (dice.Chance(0.5f) ? 1 : -1);
  climb = level ? 0 : dice.Between(-2, 2);
  switch (shape) {
    case Shape::BendLeft:
      length = 240;
      drift = -dice.Between(74, 86);
      break;
    case Shape::BendRight:
      length = 240;
      drift = dice.Between(74, 86);
      break;
    case Shape::S:
      length = 360;
      swing = dice.Between(50, 60) * (dice.Chance(0.5f) ? 1 : -1);  // its middle is long and tight enough to drift through
      break;
    case Shape::Crest: hump = 1.3f; break;  // from a higher one fast cars would fly into the next bend
    case Shape::Dip:
      length = 240;  // fast cars stay on the road where it ends
      hump = -4;
      break;
    case Shape::Jump:
      length = 220;
      lip = 104;
      drift = 0;
      if (hasNarrowRamp && ownSeed < 2 * variants) {  // a car fits between the ramp and the wall
        piece.middleOfRamp = ownSeed % 2 ? 4.1f : -4.1f;
        piece.topOfRamp = 2.1f;
        piece.footOfRamp = 2.7f;
      }
      break;
    case Shape::Leap:
      length = 480;  // a fast car flies for 300 m
      lip = 172;
      drift = climb = 0;
      piece.topOfRamp = 4;
      piece.footOfRamp = 4.6f;
      break;
    case Shape::Fork:
      length = 340;                        // gives cars at 300 km/h time to choose
      swing = dice.Chance(0.5f) ? 22 : 0;  // to the right: then the left branch is the shorter one
      break;
    case Shape::Sweep: LayOutSweep(); break;
    case Shape::Tunnel: length = 240; break;
    case Shape::Narrow: length = 180; break;
    default: break;
  }
  if (shape == Shape::Tunnel && !style.closed) {
    coverFrom = 60;
    coverTo = length - 40;
  }
  LayBanks();
  for (float z = 0; z <= length; z += rowStep) rows.push_back(z);
  if (lip > 0) rows.insert(std::upper_bound(rows.begin(), rows.end(), lip + 0.4f), lip + 0.4f);
}

float PieceMaker::CentreX(float z) const {
  if (sweep) return sweep->At(z).x;
  return drift * Smooth(z / length) + swing * Bump(z / length);
}
float PieceMaker::Hump(float z) const { return hump * (hump < 0 ? Hollow(z / length) : Bump(z / length)); }
float PieceMaker::LandHeight(float z) const { return climb * Smooth(z / length) + Hump(z); }
bool PieceMaker::IsCovered(float z) const { return z > coverFrom - 3 && z < coverTo + 3; }
float PieceMaker::Window(float z) const { return Smooth(z / 28) * Smooth((length - z) / 28); }

float PieceMaker::RoofRaise(float z) const {
  if (shape == Shape::Jump) return style.vault * Plateau(z, lip - 30, length, 34);
  return shape == Shape::Crest ? style.vault * Plateau(z, 20, length, 40) : 0;
}

float Piece::BesideRamp(float d) const {
  return std::clamp((footOfRamp - std::abs(d - middleOfRamp)) / (footOfRamp - topOfRamp), 0.f, 1.f);
}
float PieceMaker::RampHeight(float z, float d) const {
  const float run = shape == Shape::Leap ? greatRampLength : 44;
  if (lip <= 0 || z < lip - run || z > lip + 0.2f) return 0;
  const float beside = hasNarrowRamp ? piece.BesideRamp(d) : 1;
  if (shape == Shape::Leap) {
    constexpr float bend = 40, slope = .088f;  // m, from the road to its full steepness
    const float up = z - lip + run;
    return slope * (up < bend ? up * up / (2 * bend) : up - bend / 2) * beside;
  }
  const float rise = (hasNarrowRamp ? 4.3f : 3) * style.rampP;
  float t = (z - lip + run) / run;
  return rise * t * t * (2 - t) * beside;
}

float PieceMaker::HalfWidth(float z) const {
  if (shape == Shape::Narrow) return halfRoad - 2.4f * Plateau(z, 20, length - 20, 50);
  if (shape == Shape::Fork) return halfRoad + 6 * Plateau(z, 20, length - 20, 140);
  if (shape == Shape::Leap) return halfRoad + 4.5f * Plateau(z, 24, length - 20, 60);  // room to drive past
  return halfRoad + RunOff(z);
}

// Additional width of bends, for slides. It ends gradually, for cars that were carried out to the wall.
float PieceMaker::RunOff(float z) const {
  constexpr float wide = 4, opens = 50, ends = 70;  // m
  const bool bends = sweep || shape == Shape::S || shape == Shape::BendLeft || shape == Shape::BendRight;
  return bends ? wide * Smooth(z / opens) * Smooth((length - z) / ends) : 0;
}

// Avoids the roof of a gallery, widened road, and the flight from a ramp, which may lead beyond the piece.
float PieceMaker::Landmark(float share) const {
  if (shape == Shape::Leap) return 16;  // ahead of the ramp
  if (lip > 0) return lip - 60;
  if (shape == Shape::Crest) return std::lerp(50.f, 95.f, share);  // between the places where cars land and where they take off
  bool busy = shape == Shape::Fork || shape == Shape::Narrow || coverTo > 0;
  return !busy ? length * share : share < 0.5f ? 26 : length - 24;
}

float PieceMaker::Heading(float z) const {
  if (sweep) return sweep->At(z).heading;
  return std::atan2(CentreX(z + 0.5f) - CentreX(z - 0.5f), 1.f);
}

float PieceMaker::Curve(float z) const {
  return sweep ? sweep->At(z).curve : (CentreX(z + 4) - 2 * CentreX(z) + CentreX(z - 4)) / 16;
}

// Bends lean inwards. The slope changes slowly, or the road's edge would fall away under fast cars and make them hop.
void PieceMaker::LayBanks() {
  constexpr int ease = 42;                        // m, before and after a change
  constexpr float maxBank = .065f, ofCurve = 10;  // rise per metre
  const auto wanted = [&](int z) {
    return z < ease || z > int(length) - ease ? 0 : std::clamp(-Curve(float(z)) * ofCurve, -maxBank, maxBank);
  };
  for (int z = 0; z <= int(length); ++z) {
    float sum = 0;
    for (int i = -ease; i <= ease; ++i) sum += wanted(z + i) * float(ease - std::abs(i));
    banks.push_back(sum / float(ease * ease));
  }
}
float PieceMaker::Banking(float z) const {
  if (z <= 0 || z >= float(banks.size()) - 1) return 0;
  const size_t i = size_t(z);
  return std::lerp(banks[i], banks[i + 1], z - float(i));
}

// Far from the road, lines of equal z run straight, so that the inside of a bend doesn't fold.
Vector2 PieceMaker::OnMap(float z, float d) const {
  if (sweep) {
    constexpr float square = 40;  // m
    const Sweep::Point point = sweep->At(z);
    const float near = std::clamp(d, -square, square);
    return {point.x + near * std::cos(point.heading) + d - near, point.z - near * std::sin(point.heading)};
  }
  const float slant = CentreX(z + 0.5f) - CentreX(z - 0.5f);
  return {CentreX(z) + d * std::sqrt(1 + slant * slant), z};
}

Vector3 PieceMaker::At(float z, float d, float h) const {
  float distance = std::abs(d);
  float tilt = Banking(z) * std::clamp(d, -12.f, 12.f) * Smooth((34 - distance) / 20);
  // The sea stays level where the road beside it rises.
  float sea = area == Area::Docks || area == Area::Ice ? Hump(z) * Smooth((distance - 16) / 18) : 0;
  const Vector2 place = OnMap(z, d);
  return {place.x, LandHeight(z) - sea + h + tilt, place.y};
}

// Returns the offset of natural ground, which is the same at every seam and varies in between.
Vector2 PieceMaker::Rough(const SectionPoint& point, int index, int side, float z) const {
  if (point.rough == 0) return Vector2(0);
  uint32_t key = point.d == 0 ? 7 : uint32_t(index * 2 + (side > 0));
  float scale = 7 + point.rough * 2;
  float own = Noise(z / scale, float(index) * 3.3f, seed * 31 + key), fixed = Noise(0.5f, float(key) * 1.7f, 99);
  float ownD = Noise(z / scale, float(index) * 3.3f, seed * 57 + key), fixedD = Noise(0.5f, float(key) * 1.7f, 44);
  float w = Window(z);
  return Vector2(point.d == 0 ? 0 : (fixedD + (ownD - fixedD) * w) * 0.5f, fixed + (own - fixed) * w) * point.rough;
}

// Adapts a distance from the road's middle to the road's width: things beside the road keep their distance from its edge.
float PieceMaker::Widened(float d, float half) {
  float distance = std::abs(d);
  return distance >= halfRoad ? std::copysign(distance + half - halfRoad, d) : d * half / halfRoad;
}

// A ramp reaches to the wall where cars would get stuck beside it. -1: it ends with the road
int PieceMaker::LastOfRamp(const AreaStyle& look, int side) {
  constexpr float roomToPass = 6;  // m
  const int wall = side < 0 ? look.leftWall : look.rightWall;
  return (side < 0 ? look.left : look.right)[size_t(wall)].d - halfRoad < roomToPass ? wall : -1;
}

float PieceMaker::GroundHeight(const AreaStyle& look, float z, float d) const {
  int side = d < 0 ? -1 : 1;
  const std::vector<SectionPoint>& section = side < 0 ? look.left : look.right;
  const int ramp = LastOfRamp(look, side);
  const auto lift = [&](int index) { return index <= ramp ? RampHeight(z, halfRoad) : 0; };
  float fromD = HalfWidth(z), fromH = lift(-1), distance = std::abs(d);
  for (int i = 0; i < int(section.size()); ++i) {
    Vector2 rough = Rough(section[i], i, side, z);
    float toD = Widened(section[i].d, HalfWidth(z)) + rough.x, toH = section[i].h + rough.y + lift(i);
    if (distance <= toD && toD > fromD) return fromH + (toH - fromH) * std::clamp((distance - fromD) / (toD - fromD), 0.f, 1.f);
    fromD = toD;
    fromH = toH;
  }
  return fromH;
}

// A band between two lines along the road, facing up when `left` is left of `right`.
void PieceMaker::Band(Mesh& mesh, const Line& left, const Line& right, const Brush& brush, float from, float to,
    const std::function<Vector4(float, bool)>& detail) {
  MeshBuilder builder(mesh);
  const uint32_t colour = Colour::Hex(brush.colour).Packed();
  int count = 0;
  for (float z : rows) {
    if (z < from || z > to) continue;
    Vector3 a = left(z), b = right(z);
    Vector3 along = (left(z + 1) + right(z + 1)) - (left(z - 1) + right(z - 1));
    Vector3 normal = Normalized(Cross(along, b - a));
    float width = Magnitude(b - a);
    Vector4 low = detail ? detail(z, false) : Vector4(0, z, brush.c, brush.d);
    Vector4 high = detail ? detail(z, true) : Vector4(width, z, brush.c, brush.d);
    uint32_t first = builder.Add(a, normal, colour, low, brush.surface);
    builder.Add(b, normal, colour, high, brush.surface);
    if (count++ > 0)
      for (uint32_t i : {first - 2, first, first + 1, first - 2, first + 1, first - 1}) mesh.triangles.push_back(i);
  }
}

void PieceMaker::Strip(Vector2 left, Vector2 right, const Brush& brush, float from, float to) {
  auto line = [this](Vector2 p) { return Line([this, p](float z) { return At(z, Widened(p.x, HalfWidth(z)), p.y); }); };
  Band(*piece.scenery, line(left), line(right), brush, from, to);
}

// Arrows lead into a bend where the road still looks straight.
float PieceMaker::Arrows(float z) const {
  const bool bends = std::abs(drift) > 30 || std::abs(swing) > 10;
  return bends && z >= 16 && z < 72 ? (drift + swing > 0 ? 1.f : -1.f) : 0;
}

void PieceMaker::MakeRoad(const Brush& surface, float from, float to) {
  constexpr int strips = 6;
  const auto aside = [&](int line, float z) {  // m from the middle
    const float half = HalfWidth(z), middle = piece.middleOfRamp, foot = piece.footOfRamp, top = piece.topOfRamp;
    const float besideRamp[strips + 1]{-half, middle - foot, middle - top, middle, middle + top, middle + foot, half};
    return hasNarrowRamp ? besideRamp[line] : (float(line) / strips * 2 - 1) * half;
  };
  for (int i = 0; i < strips; ++i) {
    const auto line = [&](int index) {
      return Line([this, &aside, index](float z) { return At(z, aside(index, z), RampHeight(z, aside(index, z))); });
    };
    Band(*piece.road, line(i), line(i + 1), surface, from, to,
        [&](float z, bool right) { return Vector4(aside(i + right, z), z, PaintedHalfWidth(z), Arrows(z)); });
  }
}

Vector3 PieceMaker::Corner(const AreaStyle& look, int side, int index, float z, float lift) const {
  const SectionPoint& point = (side < 0 ? look.left : look.right)[index];
  const Vector2 rough = Rough(point, index, side, z);
  constexpr float ofRoof = 3;  // m; higher points belong to the roof
  return At(z, float(side) * (Widened(point.d, HalfWidth(z)) + rough.x),
      point.h + rough.y + lift + (point.h > ofRoof ? RoofRaise(z) : 0));
}

void PieceMaker::MakeSide(const AreaStyle& look, int side, float from, float to) {
  const std::vector<SectionPoint>& section = side < 0 ? look.left : look.right;
  const int wall = side < 0 ? look.leftWall : look.rightWall, ramp = LastOfRamp(look, side);
  const auto belowLamps = [](const Line& line) {  // the camera stays below pipes and ribs, too
    constexpr float hanging = 1;                  // m
    return Line([&line](float z) { return line(z) - Vector3(0, hanging, 0); });
  };
  for (int i = 0; i < int(section.size()); ++i) {
    auto line = [&](int index) {
      return Line([this, &look, index, side, ramp](float z) {
        const float lift = RampHeight(z, halfRoad);
        return index < 0 ? At(z, float(side) * HalfWidth(z), lift) : Corner(look, side, index, z, index <= ramp ? lift : 0);
      });
    };
    Brush brush = section[i].brush;
    float width = i ? section[i].d - section[i - 1].d : 1;
    auto detail = [&](float z, bool right) {
      bool outer = right == (side > 0);
      if (brush.surface == Surface::Road) return Vector4(right ? width / 2 : -width / 2, z, width / 2, 0);
      float curve = (std::abs(Curve(z)) - 0.003f) * 300;  // kerbs are only coloured in bends
      float across = outer ? std::hypot(width, section[i].h - (i ? section[i - 1].h : 0)) : 0;
      return Vector4(across, z, brush.surface == Surface::Kerb ? std::clamp(curve, 0.f, 1.f) : brush.c, section[i].h);
    };
    Mesh& mesh = i <= wall ? *piece.road : *piece.land;
    const Line left = line(side > 0 ? i - 1 : i), right = line(side > 0 ? i : i - 1);
    Band(mesh, left, right, brush, from, to, detail);
    if (look.closed && i > wall) Band(*piece.roof, belowLamps(left), belowLamps(right), {0}, from, to);
  }
  MakeOutside(look, side, from, to);
}

void PieceMaker::MakeWalls(const AreaStyle& look, float from, float to) {
  constexpr float highestFlight = 16;  // m
  const float height = look.wallHeight;
  for (int side : {-1, 1}) {
    const std::vector<SectionPoint>& section = side < 0 ? look.left : look.right;
    float d = section[side < 0 ? look.leftWall : look.rightWall].d;
    auto line = [&](float h) { return Line([=, this](float z) { return At(z, float(side) * Widened(d, HalfWidth(z)), h); }); };
    Band(*piece.walls, line(side > 0 ? -1.f : height), line(side > 0 ? height : -1.f), {0}, from, to);
    if (look.closed || height >= highestFlight) continue;
    Band(*piece.aboveWalls, line(side > 0 ? height : highestFlight), line(side > 0 ? highestFlight : height), {0}, from, to);
  }
}

// Land beyond the walls. It begins a step away from the wall, so that no car touches it from the road; water carries no car.
void PieceMaker::MakeOutside(const AreaStyle& look, int side, float from, float to) {
  if (look.closed) return;
  constexpr float gap = 2, reach = 150;  // m
  const std::vector<SectionPoint>& section = side < 0 ? look.left : look.right;
  const auto line = [&](float d) {
    return Line([this, &look, d = float(side) * d](float z) {
      const float at = Widened(d, HalfWidth(z));
      return At(z, at, GroundHeight(look, z, at));
    });
  };
  const int wall = side < 0 ? look.leftWall : look.rightWall;
  float inner = section[wall].d + gap;
  for (int i = wall + 1; i < int(section.size()) && inner < reach; ++i) {
    const float outer = std::min(section[i].d, reach);
    if (outer <= inner) continue;
    if (section[i].brush.surface != Surface::Water)
      Band(*piece.outside, line(side > 0 ? inner : outer), line(side > 0 ? outer : inner), {0}, from, to);
    inner = outer;
  }
}

void PieceMaker::MakeRoof(float height, float from, float to) {
  auto line = [&](float d) { return Line([=, this](float z) { return At(z, Widened(d, HalfWidth(z)), height); }); };
  Band(*piece.roof, line(12), line(-12), {0}, from, to);
}

void PieceMaker::MakeShade(const std::vector<Vector2>& section, float from, float to) {
  auto line = [&](Vector2 p) { return Line([=, this](float z) { return At(z, Widened(p.x, HalfWidth(z)), p.y); }); };
  for (size_t i = 1; i < section.size(); ++i) Band(*piece.shade->shadow, line(section[i - 1]), line(section[i]), {0}, from, to);
}

void PieceMaker::Repeat(Mesh& to, const Mesh& mesh, size_t from) {
  for (size_t i = from; i < mesh.triangles.size(); ++i) {
    to.triangles.push_back(uint32_t(to.vertices.size()));
    to.vertices.push_back({.position = mesh.vertices[mesh.triangles[i]].position});
  }
}

// Two lanes each way, as painted: clear of parked cars, islands, and the barriers of a chicane, between which there is one lane. A
// narrow road has a smaller verge.
PieceMaker::TrafficLanes PieceMaker::LanesAt(float z) const {
  constexpr float inner = 1.9f, verge = 3, narrowVerge = 1.4f, spacing = 3.1f, narrowSpacing = 2.8f;  // m
  if (shape == Shape::Chicane && z > 30 && z < 200) return {inner, spacing, 1};
  const float narrow = std::clamp(-ExtraWidth(z) / 2.4f, 0.f, 1.f), room = std::lerp(spacing, narrowSpacing, narrow);
  return {PaintedHalfWidth(z) - std::lerp(verge, narrowVerge, narrow) - room / 2, room, 2};
}

SolidBox PieceMaker::TunnelOfAll() const {
  if (!sweep) return {{CentreX(length / 2), 4, length / 2}, {40 + std::abs(drift), 12, length}, 0};
  constexpr float distance = 20;  // m, from the road's middle to beyond its walls
  float left = 0, right = 0;
  for (float z : rows) {
    left = std::min(left, CentreX(z) - distance);
    right = std::max(right, CentreX(z) + distance);
  }
  return {{(left + right) / 2, 4 + climb / 2, piece.exit.z / 2}, {right - left, 12 + std::abs(climb), piece.exit.z}, 0};
}

void PieceMaker::MakeNodes() {
  auto add = [&](std::vector<TrackNode>& nodes, float z, float d) {
    bool covered = style.closed || (z > coverFrom && z < coverTo);
    nodes.push_back(
        {At(z, d, RampHeight(z, d)), Normalized(At(z + 1, d) - At(z - 1, d)), z, 2 * PaintedHalfWidth(z), -1, -1, false, covered});
  };
  auto chain = [](std::vector<TrackNode>& nodes, bool back) {
    for (int i = 0; i < int(nodes.size()); ++i) nodes[i].next = back ? i - 1 : i + 1 < int(nodes.size()) ? i + 1 : -1;
  };
  bool fork = shape == Shape::Fork;
  auto branchAt = [&](float z) { return 8.5f * Plateau(z, 4, length - 4, 90); };  // branches separate well before the island
  auto lineAt = [&](float z) {
    if (fork) return branchAt(z);
    if (shape == Shape::Jump) return piece.middleOfRamp * Plateau(z, 0, length, 60);
    return shape == Shape::Chicane && z > 65 && z < 195 ? 1.2f * std::sin(Pi * (z - 65) / 65) : 0;  // past the barriers
  };
  for (float z = 10; z < length; z += 20) add(piece.line, z, lineAt(z));
  chain(piece.line, false);
  if (fork) {
    int main = int(piece.line.size());
    for (float z = 50; z < length - 45; z += 20) {
      add(piece.line, z, -branchAt(z));
      piece.line.back().other = true;
      piece.line.back().next = int(piece.line.size());
    }
    piece.line[1].alternative = main;
    piece.line.back().next = main - 2;
  }
  float aside = fork ? 7 : 0;
  for (float z = 20; z < length - 10; z += 50) {
    if (shape == Shape::Leap && z > lip - 140 && z < lip + 10) continue;  // respawned cars are too slow for the ramp
    add(piece.respawn, z, aside * Plateau(z, 20, length - 20, 60));
  }
  if (shape == Shape::Straight)
    for (int row = 0; row < 5; ++row)
      for (float d : {-3.6f, 3.6f}) add(piece.start, 90 - 12 * float(row) - (d > 0 ? 6 : 0), d);
  for (float z = 10; z < length; z += 20) {  // close enough that cars don't cut the bends
    const TrafficLanes lanes = LanesAt(z);
    add(piece.traffic, z, lanes.middle);
    add(piece.oncoming, z, -lanes.middle);
    piece.oncoming.back().forward *= -1;
    for (auto* nodes : {&piece.traffic, &piece.oncoming}) {
      nodes->back().width = lanes.spacing * float(lanes.count);
      nodes->back().lanes = lanes.count;
    }
  }
  chain(piece.traffic, false);
  chain(piece.oncoming, true);
  if (style.closed) piece.tunnels.push_back(TunnelOfAll());
  for (float z = 0; z <= length; z += Piece::edgeStep) {
    piece.leftEdge.push_back(At(z, -HalfWidth(z), RampHeight(z, halfRoad)));
    piece.rightEdge.push_back(At(z, HalfWidth(z), RampHeight(z, halfRoad)));
    if (hasNarrowRamp) piece.ramp.push_back(RampHeight(z, piece.middleOfRamp));
    if (RunOff(length / 2) > 0) piece.runOff.push_back(RunOff(z));
  }
}

Vector3 Piece::Place(float z, float d, float h) const {
  const float step = std::clamp(z / edgeStep, 0.f, float(leftEdge.size()) - 1.001f);
  const size_t i = size_t(step);
  const Vector3 left = Lerp(leftEdge[i], leftEdge[i + 1], step - float(i));
  const Vector3 right = Lerp(rightEdge[i], rightEdge[i + 1], step - float(i));
  if (!ramp.empty()) h += Lerp(ramp[i], ramp[i + 1], step - float(i)) * BesideRamp(d);
  constexpr float inner = PieceMaker::halfRoad - 2;  // m; things further out belong to the road's edge
  if (!runOff.empty())
    d += std::copysign(Lerp(runOff[i], runOff[i + 1], step - float(i)) * std::clamp((std::abs(d) - inner) / 2, 0.f, 1.f), d);
  return (left + right) * 0.5f + Normalized(right - left) * d + Vector3(0, h, 0);
}
float Piece::Yaw(float z) const {
  const Vector3 way = Place(z + 2, 0) - Place(z - 2, 0);
  return std::atan2(way.x, way.z);
}

Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& place, const Vector3& normal) {
  Vector3 sum(0);
  for (const Lamp& lamp : lamps) {
    Vector3 way = lamp.position - place;
    float distance = Magnitude(way);
    if (distance > lamp.reach) continue;
    float facing = std::max(0.f, Dot(normal, way) / std::max(distance, 0.01f)) * 0.85f + 0.15f;
    float fall = 1 - distance / lamp.reach;
    sum += lamp.colour * (facing * fall * fall);
  }
  return sum;
}

// Returns how much of the sky is visible from a place: nothing in closed areas, little under a gallery.
float PieceMaker::SkyVisibility(const Vector3& place) const {
  float sky = (place.z < length / 2 ? style : next).closed ? 0 : 1;
  bool inside = std::abs(place.x - CentreX(place.z)) < 10.5f && place.y < LandHeight(place.z) + (&next == &style ? 6.9f : 8.2f);
  if (coverTo == 0 || !inside) return sky;
  float in = style.closed ? 99 : place.z - coverFrom, out = next.closed ? 99 : coverTo - place.z;
  return std::min(sky, 1 - 0.8f * std::clamp(std::min(in, out) / 12, 0.f, 1.f));
}

// Lamp light is stored at half strength, for values up to two.
void PieceMaker::BakeLight(Mesh& mesh) const {
  for (Vertex& vertex : mesh.vertices) {
    Vector3 light = glm::clamp(LampLight(piece.lamps, vertex.position, vertex.normal) * 0.5f, 0.f, 1.f);
    float sky = SkyVisibility(vertex.position);
    vertex.light =
        uint32_t(light.x * 255) | uint32_t(light.y * 255) << 8 | uint32_t(light.z * 255) << 16 | uint32_t(sky * 255) << 24;
  }
}

Piece PieceMaker::Make() {
  piece.area = area;
  piece.shape = shape;
  LayOut();
  piece.exit = At(length, 0);
  piece.length = length;
  MakeRoad(style.road, 0, length);
  MakeSide(style, -1, 0, length);
  MakeSide(style, 1, 0, length);
  MakeWalls(style, 0, length);
  MakeNodes();
  MakeShape();
  MakeProps();
  Piece whole = Finish();
  if (!Display::IsOpen()) return whole;
  AddFarCopies(*whole.scenery);
  for (auto part : {&Piece::road, &Piece::land}) AddFarCopies(whole, part);
  return whole;
}

void PieceMaker::Finish(Mesh& mesh) const {
  BreakFacets(mesh);
  BakeLight(mesh);
  mesh.Weld();
}
Piece PieceMaker::Finish() {
  constexpr float hiding = .8f;  // m; thinner things hide nothing
  piece.outline = piece.scenery->Coarser(hiding);
  for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) Finish(*mesh);
  piece.walls->Changed();
  piece.aboveWalls->Changed();
  piece.outside->Changed();
  piece.roof->Changed();
  piece.shade->shadow->Weld();
  piece.shade->shadow->Changed();
  piece.shade->bounds = piece.shade->shadow->bounds;
  piece.land->isGround = true;
  return std::move(piece);
}

// Returns the look of a row: its corners, their brightness, and whether there are arrows. All are scaled to metres that are equally
// noticeable.
std::vector<Vector3> PieceMaker::LookOfRow(float z, bool isRoad) const {
  constexpr float wide = 100;            // m; land further aside is also further away
  constexpr float light = 5, paint = 2;  // m
  std::vector<Vector3> look{Vector3(0, 0, isRoad ? Arrows(z) * paint : 0)};
  for (int side : {-1, 1}) {
    const std::vector<SectionPoint>& section = side < 0 ? style.left : style.right;
    const int wall = side < 0 ? style.leftWall : style.rightWall, end = isRoad ? wall + 1 : int(section.size());
    for (int i = isRoad ? 0 : wall; i < end && section[i].d < wide; ++i) {
      const Vector3 corner = Corner(style, side, i, z);
      const Vector3 lamps = LampLight(piece.lamps, corner, Normalized(At(z, 0, 4) - corner));
      look.push_back(corner);
      look.push_back(glm::min(lamps * .5f, 1.f) * light);
      look.push_back(Vector3(0, SkyVisibility(corner) * light, 0));
    }
  }
  return look;
}

// Returns the fewest rows that show the ground within `off` metres of all rows.
std::vector<float> PieceMaker::RowsWithin(
    float off, const std::vector<float>& all, const std::vector<std::vector<Vector3>>& looks) {
  const auto isStraight = [&](size_t from, size_t to) {
    for (size_t row = from + 1; row < to; ++row)
      for (size_t i = 0; i < looks[row].size(); ++i) {
        const float part = (all[row] - all[from]) / (all[to] - all[from]);
        if (Distance(looks[row][i], Lerp(looks[from][i], looks[to][i], part)) > off) return false;
      }
    return true;
  };
  std::vector<float> kept{all.front()};
  for (size_t from = 0, to = 1; to < all.size(); from = to++) {
    while (to + 1 < all.size() && isStraight(from, to + 1)) ++to;
    kept.push_back(all[to]);
  }
  return kept;
}

// Adds far copies of road and land with fewer rows. The rows at both ends stay, so that no gap opens to the next piece.
void PieceMaker::AddFarCopies(Piece& whole, Owned<Mesh> Piece::*part) {
  if (lip > 0) return;             // a ramp ends between two rows
  constexpr float maxShare = .7f;  // a copy that saves little isn't worth its memory
  const std::vector<float> all = std::exchange(rows, {});
  std::vector<std::vector<Vector3>> looks;
  piece.lamps = whole.lamps;
  for (float z : all) looks.push_back(LookOfRow(z, part == &Piece::road));
  Mesh* last = (whole.*part).get();
  size_t count = all.size();
  for (float off : {.2f, .5f, 1.2f}) {
    rows = RowsWithin(off, all, looks);
    if (float(rows.size()) > float(count) * maxShare) continue;
    count = rows.size();
    piece = EmptyPiece();
    piece.lamps = whole.lamps;
    MakeRoad(style.road, 0, length);
    for (int side : {-1, 1}) MakeSide(style, side, 0, length);
    Finish(*(piece.*part));
    last = (last->farCopy = std::move(piece.*part)).get();
    last->step = off * 1.5f;  // more noticeable against the sky than on a car
  }
  rows = all;
}

Piece MakePiece(Area area, Shape shape, uint32_t seed) { return PieceMaker(area, area, shape, seed).Make(); }

Piece MakeTransition(Area from, Area to, uint32_t seed) { return PieceMaker(from, to, Shape::Straight, seed).MakeTransition(); }

}  // namespace content
