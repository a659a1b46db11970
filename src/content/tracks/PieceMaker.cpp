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

static float SmootherStep(float t) {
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
  constexpr float rounding = .3f;  // fraction of its half, at the bottom
  const float distance = std::min(std::abs(2 * t - 1), 1.f);
  const float height = (std::hypot(distance, rounding) - rounding) / (std::hypot(1.f, rounding) - rounding);
  return (1 - height) * (1 - height);
}

// Rises from 0 to 1 behind `from`, and falls back ahead of `to`; each takes `ramp` metres.
static float Plateau(float z, float from, float to, float ramp) {
  return SmootherStep((z - from) / ramp) * SmootherStep((to - z) / ramp);
}

static Piece EmptyPiece() {
  Piece piece{};
  for (Owned<Mesh>* mesh :
      {&piece.road, &piece.land, &piece.scenery, &piece.walls, &piece.aboveWalls, &piece.outside, &piece.roof, &piece.shadowCaster})
    mesh->reset(new Mesh);
  piece.shadowCaster->shadow.reset(new Mesh);
  return piece;
}

PieceMaker::PieceMaker(Area area, Area nextArea, Shape shape, uint32_t seed)
    : area(area),
      nextArea(nextArea),
      shape(shape),
      seed(seed * 64 + uint32_t(area) * 16 + uint32_t(shape)),
      variant(seed),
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
  const Kind& kind = kinds[int(variant - 1) % variants];
  const float side = int(variant) > variants ? -1.f : 1.f;
  std::vector<Sweep::Turn> turns = kind.turns;
  for (Sweep::Turn& turn : turns) turn.heading *= side;
  sweep.emplace(turns);
  length = sweep->Length();
  lateralShift = 0;
  swing = turns.front().heading;  // only says to which side it begins
  const bool isLevel = area == Area::River || area == Area::Docks || area == Area::Ice;
  climb = isLevel ? 0 : kind.climb * side;
}

void PieceMaker::LayOut() {
  bool level = area == Area::River || area == Area::Docks;
  lateralShift = dice.Between(6, 14);
  if (!dice.Chance(0.5f)) lateralShift = -lateralShift;
  climb = level ? 0 : dice.Between(-2, 2);
  switch (shape) {
    case Shape::BendLeft:
      length = 240;
      lateralShift = -dice.Between(74, 86);
      break;
    case Shape::BendRight:
      length = 240;
      lateralShift = dice.Between(74, 86);
      break;
    case Shape::S:
      length = 360;
      swing = dice.Between(50, 60);  // its middle is long and tight enough to drift through
      if (!dice.Chance(0.5f)) swing = -swing;
      break;
    case Shape::Crest: hump = 1.3f; break;  // from a higher one fast cars would fly into the next bend
    case Shape::Dip:
      length = 240;  // fast cars stay on the road where it ends
      hump = -4;
      break;
    case Shape::Jump:
      length = 220;
      rampEnd = 104;
      lateralShift = 0;
      // Narrow ramps are on the left, on the right, and with the last variant in the middle. A car fits between the ramp and the
      // wall.
      if (hasNarrowRamp && variant < 2 * variants) {
        piece.rampCentre = variant % 2 ? 4.1f : -4.1f;
        piece.rampTopHalfWidth = 2.1f;
        piece.rampBaseHalfWidth = 2.7f;
      }
      break;
    case Shape::Leap:
      length = 480;  // a fast car flies for 300 m
      rampEnd = 172;
      lateralShift = climb = 0;
      piece.rampTopHalfWidth = 4;
      piece.rampBaseHalfWidth = 4.6f;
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
  LayOutBanking();
  for (float z = 0; z <= length; z += rowSpacing) rows.push_back(z);
  // Another row right behind a ramp, so that the ramp ends in a step.
  if (rampEnd > 0) rows.insert(std::upper_bound(rows.begin(), rows.end(), rampEnd + 0.4f), rampEnd + 0.4f);
}

float PieceMaker::CentreX(float z) const {
  if (sweep) return sweep->At(z).x;
  return lateralShift * SmootherStep(z / length) + swing * Bump(z / length);
}
float PieceMaker::Hump(float z) const { return hump * (hump < 0 ? Hollow(z / length) : Bump(z / length)); }
float PieceMaker::LandHeight(float z) const { return climb * SmootherStep(z / length) + Hump(z); }
bool PieceMaker::IsCovered(float z) const { return z > coverFrom - 3 && z < coverTo + 3; }
float PieceMaker::Window(float z) const { return SmootherStep(z / 28) * SmootherStep((length - z) / 28); }

float PieceMaker::RoofRaise(float z) const {
  if (shape == Shape::Jump) return style.maxRoofRaise * Plateau(z, rampEnd - 30, length, 34);
  return shape == Shape::Crest ? style.maxRoofRaise * Plateau(z, 20, length, 40) : 0;
}

float Piece::RampProfile(float d) const {
  return std::clamp((rampBaseHalfWidth - std::abs(d - rampCentre)) / (rampBaseHalfWidth - rampTopHalfWidth), 0.f, 1.f);
}
float PieceMaker::RampHeight(float z, float d) const {
  const float rampLength = shape == Shape::Leap ? greatRampLength : 44;
  if (rampEnd <= 0 || z < rampEnd - rampLength || z > rampEnd + 0.2f) return 0;
  const float sideFactor = hasNarrowRamp ? piece.RampProfile(d) : 1;
  if (shape == Shape::Leap) {
    // bend: m in which the ramp gets to its full steepness; slope: its rise per metre from there on
    constexpr float bend = 40, slope = .088f;
    const float distance = z - rampEnd + rampLength;
    return slope * (distance < bend ? distance * distance / (2 * bend) : distance - bend / 2) * sideFactor;
  }
  const float rise = (hasNarrowRamp ? 4.3f : 3) * style.rampHeightFactor;
  float t = (z - rampEnd + rampLength) / rampLength;
  return rise * t * t * (2 - t) * sideFactor;
}

float PieceMaker::HalfWidth(float z) const {
  if (shape == Shape::Narrow) return halfRoadWidth - 2.4f * Plateau(z, 20, length - 20, 50);
  if (shape == Shape::Fork) return halfRoadWidth + 6 * Plateau(z, 20, length - 20, 140);
  if (shape == Shape::Leap) return halfRoadWidth + 4.5f * Plateau(z, 24, length - 20, 60);  // room to drive past
  return halfRoadWidth + RunOff(z);
}

// Additional width of bends, for slides. It ends gradually, for cars that were carried out to the wall.
float PieceMaker::RunOff(float z) const {
  constexpr float width = 4, easeIn = 50, easeOut = 70;  // m
  const bool isBend = sweep || shape == Shape::S || shape == Shape::BendLeft || shape == Shape::BendRight;
  return isBend ? width * SmootherStep(z / easeIn) * SmootherStep((length - z) / easeOut) : 0;
}

// Avoids the roof of a gallery, widened road, and the flight from a ramp, which may lead beyond the piece.
float PieceMaker::LandmarkZ(float fraction) const {
  if (shape == Shape::Leap) return 16;  // ahead of the ramp
  if (rampEnd > 0) return rampEnd - 60;
  if (shape == Shape::Crest) return std::lerp(50.f, 95.f, fraction);  // between the places where cars land and where they take off
  bool isObstructed = shape == Shape::Fork || shape == Shape::Narrow || coverTo > 0;
  if (!isObstructed) return length * fraction;
  return fraction < 0.5f ? 26 : length - 24;
}

float PieceMaker::Heading(float z) const {
  if (sweep) return sweep->At(z).heading;
  return std::atan2(CentreX(z + 0.5f) - CentreX(z - 0.5f), 1.f);
}

float PieceMaker::Curvature(float z) const {
  return sweep ? sweep->At(z).curvature : (CentreX(z + 4) - 2 * CentreX(z) + CentreX(z - 4)) / 16;
}

// Bends lean inwards. The slope changes slowly, or the road's edge would fall away under fast cars and make them hop.
void PieceMaker::LayOutBanking() {
  constexpr int ease = 42;  // m, before and after a change
  // maxBank: rise per metre to the side; perCurvature: the same for each radian per metre that the road turns
  constexpr float maxBank = .065f, perCurvature = 10;
  const auto target = [&](int z) {
    return z < ease || z > int(length) - ease ? 0 : std::clamp(-Curvature(float(z)) * perCurvature, -maxBank, maxBank);
  };
  for (int z = 0; z <= int(length); ++z) {
    float sum = 0;
    for (int i = -ease; i <= ease; ++i) sum += target(z + i) * float(ease - std::abs(i));
    bankSlopes.push_back(sum / float(ease * ease));
  }
}
float PieceMaker::Banking(float z) const {
  if (z <= 0 || z >= float(bankSlopes.size()) - 1) return 0;
  const size_t i = size_t(z);
  return std::lerp(bankSlopes[i], bankSlopes[i + 1], z - float(i));
}

// Far from the road, lines of equal z run straight, so that the inside of a bend doesn't fold.
Vector2 PieceMaker::MapPosition(float z, float d) const {
  if (sweep) {
    constexpr float maxPerpendicular = 40;  // m
    const Sweep::Point point = sweep->At(z);
    const float inner = std::clamp(d, -maxPerpendicular, maxPerpendicular);
    return {point.x + inner * std::cos(point.heading) + d - inner, point.z - inner * std::sin(point.heading)};
  }
  const float slope = CentreX(z + 0.5f) - CentreX(z - 0.5f);
  return {CentreX(z) + d * std::sqrt(1 + slope * slope), z};
}

// The road's banking continues into the land beside it, and has faded out 34 m from the road's middle.
Vector3 PieceMaker::At(float z, float d, float h) const {
  float distance = std::abs(d);
  float tilt = Banking(z) * std::clamp(d, -12.f, 12.f) * SmootherStep((34 - distance) / 20);
  // The sea stays level where the road beside it rises.
  float sea = area == Area::Docks || area == Area::Ice ? Hump(z) * SmootherStep((distance - 16) / 18) : 0;
  const Vector2 position = MapPosition(z, d);
  return {position.x, LandHeight(z) - sea + h + tilt, position.y};
}

// Returns the offset of natural ground, which is the same at every seam and varies in between.
Vector2 PieceMaker::RoughnessOffset(const SectionPoint& point, int index, int side, float z) const {
  if (point.roughness == 0) return Vector2(0);
  uint32_t key = point.d == 0 ? 7 : uint32_t(index * 2 + (side > 0));  // at d = 0 both halves of a roof meet, and have to agree
  float scale = 7 + point.roughness * 2;
  float varying = Noise(z / scale, float(index) * 3.3f, seed * 31 + key), fixed = Noise(0.5f, float(key) * 1.7f, 99);
  float varyingD = Noise(z / scale, float(index) * 3.3f, seed * 57 + key), fixedD = Noise(0.5f, float(key) * 1.7f, 44);
  float weight = Window(z);
  return Vector2(point.d == 0 ? 0 : (fixedD + (varyingD - fixedD) * weight) * 0.5f, fixed + (varying - fixed) * weight) *
      point.roughness;
}

// Adapts a distance from the road's middle to the road's width: things beside the road keep their distance from its edge.
float PieceMaker::Widened(float d, float halfWidth) {
  float distance = std::abs(d);
  return distance >= halfRoadWidth ? std::copysign(distance + halfWidth - halfRoadWidth, d) : d * halfWidth / halfRoadWidth;
}

// A ramp usually ends at the road's edge: -1. Where cars would get stuck beside it, it continues to the wall.
int PieceMaker::LastRampCorner(const AreaStyle& areaStyle, int side) {
  constexpr float roomToPass = 6;  // m
  return areaStyle.WallDistance(side) - halfRoadWidth < roomToPass ? areaStyle.Wall(side) : -1;
}

float PieceMaker::GroundHeight(const AreaStyle& areaStyle, float z, float d) const {
  int side = d < 0 ? -1 : 1;
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const int ramp = LastRampCorner(areaStyle, side);
  const auto lift = [&](int index) { return index <= ramp ? RampHeight(z, halfRoadWidth) : 0; };
  float fromD = HalfWidth(z), fromH = lift(-1), distance = std::abs(d);
  for (int i = 0; i < int(section.size()); ++i) {
    Vector2 rough = RoughnessOffset(section[i], i, side, z);
    float toD = Widened(section[i].d, HalfWidth(z)) + rough.x, toH = section[i].h + rough.y + lift(i);
    if (distance <= toD && toD > fromD) return fromH + (toH - fromH) * std::clamp((distance - fromD) / (toD - fromD), 0.f, 1.f);
    fromD = toD;
    fromH = toH;
  }
  return fromH;
}

void PieceMaker::AddBand(Mesh& mesh, const Line& left, const Line& right, const Brush& brush, float from, float to,
    const std::function<Vector4(float, bool)>& detail) {
  MeshBuilder builder(mesh);
  const uint32_t color = Color::Hex(brush.color).Packed();
  int count = 0;
  for (float z : rows) {
    if (z < from || z > to) continue;
    Vector3 a = left(z), b = right(z);
    Vector3 direction = (left(z + 1) + right(z + 1)) - (left(z - 1) + right(z - 1));
    Vector3 normal = Normalized(Cross(direction, b - a));
    float width = Magnitude(b - a);
    Vector4 leftDetail = detail ? detail(z, /*isRight=*/false) : Vector4(0, z, brush.c, brush.d);
    Vector4 rightDetail = detail ? detail(z, /*isRight=*/true) : Vector4(width, z, brush.c, brush.d);
    uint32_t first = builder.Add(a, normal, color, leftDetail, brush.surface);
    builder.Add(b, normal, color, rightDetail, brush.surface);
    if (count > 0)
      for (uint32_t i : {first - 2, first, first + 1, first - 2, first + 1, first - 1}) mesh.triangles.push_back(i);
    ++count;
  }
}

void PieceMaker::AddBandOnSide(Mesh& mesh, float side, const Line& inner, const Line& outer, const Brush& brush, float from,
    float to, const std::function<Vector4(float, bool)>& detail) {
  if (side > 0) AddBand(mesh, inner, outer, brush, from, to, detail);
  else AddBand(mesh, outer, inner, brush, from, to, detail);
}

void PieceMaker::AddStrip(Vector2 left, Vector2 right, const Brush& brush, float from, float to) {
  auto line = [this](Vector2 p) { return Line([this, p](float z) { return At(z, Widened(p.x, HalfWidth(z)), p.y); }); };
  AddBand(*piece.scenery, line(left), line(right), brush, from, to);
}

// Arrows lead into a bend where the road still looks straight.
float PieceMaker::ArrowDirection(float z) const {
  const bool bends = std::abs(lateralShift) > 30 || std::abs(swing) > 10;
  if (!bends || z < 16 || z >= 72) return 0;
  return lateralShift + swing > 0 ? 1 : -1;
}

void PieceMaker::MakeRoad(const Brush& surface, float from, float to) {
  constexpr int strips = 6;
  const auto offsetAt = [&](int line, float z) {  // m from the middle
    const float halfWidth = HalfWidth(z), rampCentre = piece.rampCentre, rampBase = piece.rampBaseHalfWidth,
                rampTop = piece.rampTopHalfWidth;
    const float offsets[strips + 1]{-halfWidth, rampCentre - rampBase, rampCentre - rampTop, rampCentre, rampCentre + rampTop,
        rampCentre + rampBase, halfWidth};
    return hasNarrowRamp ? offsets[line] : (float(line) / strips * 2 - 1) * halfWidth;
  };
  for (int i = 0; i < strips; ++i) {
    const auto line = [&](int index) {
      return Line([this, &offsetAt, index](float z) { return At(z, offsetAt(index, z), RampHeight(z, offsetAt(index, z))); });
    };
    AddBand(*piece.road, line(i), line(i + 1), surface, from, to,
        [&](float z, bool right) { return Vector4(offsetAt(i + right, z), z, PaintedHalfWidth(z), ArrowDirection(z)); });
  }
}

Vector3 PieceMaker::Corner(const AreaStyle& areaStyle, int side, int index, float z, float lift) const {
  const SectionPoint& point = areaStyle.Section(side)[index];
  const Vector2 rough = RoughnessOffset(point, index, side, z);
  constexpr float minRoofHeight = 3;  // m; higher points belong to the roof
  return At(z, float(side) * (Widened(point.d, HalfWidth(z)) + rough.x),
      point.h + rough.y + lift + (point.h > minRoofHeight ? RoofRaise(z) : 0));
}

void PieceMaker::MakeSide(const AreaStyle& areaStyle, int side, float from, float to) {
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const int wall = areaStyle.Wall(side), ramp = LastRampCorner(areaStyle, side);
  const auto belowLamps = [](const Line& line) {  // the camera stays below pipes and ribs, too
    constexpr float hanging = 1;                  // m
    return Line([&line](float z) { return line(z) - Vector3(0, hanging, 0); });
  };
  for (int i = 0; i < int(section.size()); ++i) {
    auto line = [&](int index) {
      return Line([this, &areaStyle, index, side, ramp](float z) {
        const float lift = RampHeight(z, halfRoadWidth);
        if (index < 0) return At(z, float(side) * HalfWidth(z), lift);
        return Corner(areaStyle, side, index, z, index <= ramp ? lift : 0);
      });
    };
    Brush brush = section[i].brush;
    const float width = i ? section[i].d - section[i - 1].d : 1, height = section[i].h - (i ? section[i - 1].h : 0);
    auto detail = [&](float z, bool right) {
      bool isOuter = right == (side > 0);
      if (brush.surface == Surface::Road) return Vector4(right ? width / 2 : -width / 2, z, width / 2, 0);
      float curve = (std::abs(Curvature(z)) - 0.003f) * 300;  // kerbs are only coloured in bends
      float across = isOuter ? std::hypot(width, height) : 0;
      return Vector4(across, z, brush.surface == Surface::Kerb ? std::clamp(curve, 0.f, 1.f) : brush.c, section[i].h);
    };
    Mesh& mesh = i <= wall ? *piece.road : *piece.land;
    const Line inner = line(i - 1), outer = line(i);
    AddBandOnSide(mesh, side, inner, outer, brush, from, to, detail);
    if (areaStyle.closed && i > wall) AddBandOnSide(*piece.roof, side, belowLamps(inner), belowLamps(outer), {0}, from, to);
  }
  MakeOutside(areaStyle, side, from, to);
}

void PieceMaker::MakeWalls(const AreaStyle& areaStyle, float from, float to) {
  constexpr float highestFlight = 16;  // m
  const float height = areaStyle.wallHeight;
  for (int side : {-1, 1}) {
    const float d = areaStyle.WallDistance(side);
    auto line = [&](float h) { return Line([=, this](float z) { return At(z, float(side) * Widened(d, HalfWidth(z)), h); }); };
    AddBandOnSide(*piece.walls, side, line(-1), line(height), {0}, from, to);
    if (areaStyle.closed || height >= highestFlight) continue;
    AddBandOnSide(*piece.aboveWalls, side, line(height), line(highestFlight), {0}, from, to);
  }
}

// Land beyond the walls. It begins a step away from the wall, so that no car touches it from the road; water carries no car.
void PieceMaker::MakeOutside(const AreaStyle& areaStyle, int side, float from, float to) {
  if (areaStyle.closed) return;
  constexpr float gap = 2, maxDistance = 150;  // m
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const auto line = [&](float d) {
    return Line([this, &areaStyle, d = float(side) * d](float z) {
      const float distance = Widened(d, HalfWidth(z));
      return At(z, distance, GroundHeight(areaStyle, z, distance));
    });
  };
  const int wall = areaStyle.Wall(side);
  float inner = section[wall].d + gap;
  for (int i = wall + 1; i < int(section.size()) && inner < maxDistance; ++i) {
    const float outer = std::min(section[i].d, maxDistance);
    if (outer <= inner) continue;
    if (section[i].brush.surface != Surface::Water) AddBandOnSide(*piece.outside, side, line(inner), line(outer), {0}, from, to);
    inner = outer;
  }
}

void PieceMaker::MakeRoof(float height, float from, float to) {
  auto line = [&](float d) { return Line([=, this](float z) { return At(z, Widened(d, HalfWidth(z)), height); }); };
  AddBand(*piece.roof, line(12), line(-12), {0}, from, to);
}

void PieceMaker::MakeShadowCaster(const std::vector<Vector2>& section, float from, float to) {
  auto line = [&](Vector2 p) { return Line([=, this](float z) { return At(z, Widened(p.x, HalfWidth(z)), p.y); }); };
  for (size_t i = 1; i < section.size(); ++i)
    AddBand(*piece.shadowCaster->shadow, line(section[i - 1]), line(section[i]), {0}, from, to);
}

void PieceMaker::AppendTriangles(Mesh& target, const Mesh& mesh, size_t from) {
  for (size_t i = from; i < mesh.triangles.size(); ++i) {
    target.triangles.push_back(uint32_t(target.vertices.size()));
    target.vertices.push_back({.position = mesh.vertices[mesh.triangles[i]].position});
  }
}

// Two lanes each way, as painted: clear of parked cars, islands, and the barriers of a chicane, between which there is one lane. A
// narrow road has a smaller verge.
PieceMaker::TrafficLanes PieceMaker::LanesAt(float z) const {
  constexpr float inner = 1.9f, verge = 3, narrowVerge = 1.4f, spacing = 3.1f, narrowSpacing = 2.8f;  // m
  if (shape == Shape::Chicane && z > 30 && z < 200) return {inner, spacing, 1};
  const float narrowness = std::clamp(-ExtraWidth(z) / 2.4f, 0.f, 1.f), laneWidth = std::lerp(spacing, narrowSpacing, narrowness);
  return {PaintedHalfWidth(z) - std::lerp(verge, narrowVerge, narrowness) - laneWidth / 2, laneWidth, 2};
}

SolidBox PieceMaker::WholePieceTunnel() const {
  if (!sweep) return {{CentreX(length / 2), 4, length / 2}, {40 + std::abs(lateralShift), 12, length}, 0};
  constexpr float distance = 20;  // m, from the road's middle to beyond its walls
  float left = 0, right = 0;
  for (float z : rows) {
    left = std::min(left, CentreX(z) - distance);
    right = std::max(right, CentreX(z) + distance);
  }
  return {{(left + right) / 2, 4 + climb / 2, piece.exit.z / 2}, {right - left, 12 + std::abs(climb), piece.exit.z}, 0};
}

static void LinkNodes(std::vector<TrackNode>& nodes, bool isReversed = false) {  // isReversed: against the race
  const int count = int(nodes.size());
  for (int i = 0; i < count; ++i) {
    const int following = isReversed ? i - 1 : i + 1;
    nodes[i].next = following < count ? following : -1;
  }
}

void PieceMaker::MakeNodes() {
  auto add = [&](std::vector<TrackNode>& nodes, float z, float d) {
    bool isCovered = style.closed || (z > coverFrom && z < coverTo);
    nodes.push_back({At(z, d, RampHeight(z, d)), Normalized(At(z + 1, d) - At(z - 1, d)), z, 2 * PaintedHalfWidth(z), /*next=*/-1,
        /*alternative=*/-1, /*isOnBranch=*/false, isCovered});
  };
  bool isFork = shape == Shape::Fork;
  auto branchOffset = [&](float z) { return 8.5f * Plateau(z, 4, length - 4, 90); };  // branches separate well before the island
  auto lineOffset = [&](float z) {
    if (isFork) return branchOffset(z);
    if (shape == Shape::Jump) return piece.rampCentre * Plateau(z, 0, length, 60);
    return shape == Shape::Chicane && z > 65 && z < 195 ? 1.2f * std::sin(Pi * (z - 65) / 65) : 0;  // past the barriers
  };
  for (float z = 10; z < length; z += 20) add(piece.drivingLine, z, lineOffset(z));
  LinkNodes(piece.drivingLine);
  if (isFork) {
    int branchStart = int(piece.drivingLine.size());
    for (float z = 50; z < length - 45; z += 20) {
      add(piece.drivingLine, z, -branchOffset(z));
      piece.drivingLine.back().isOnBranch = true;
      piece.drivingLine.back().next = int(piece.drivingLine.size());
    }
    // The branch leaves the main line at its second node, and returns to its last but one.
    piece.drivingLine[1].alternative = branchStart;
    piece.drivingLine.back().next = branchStart - 2;
  }
  float respawnOffset = isFork ? 7 : 0;
  for (float z = 20; z < length - 10; z += 50) {
    if (shape == Shape::Leap && z > rampEnd - 140 && z < rampEnd + 10) continue;  // respawned cars are too slow for the ramp
    add(piece.respawnNodes, z, respawnOffset * Plateau(z, 20, length - 20, 60));
  }
  if (shape == Shape::Straight)  // two columns, the right one 6 m further back
    for (int row = 0; row < 5; ++row)
      for (float d : {-3.6f, 3.6f}) add(piece.startGrid, 90 - 12 * float(row) - (d > 0 ? 6 : 0), d);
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
  LinkNodes(piece.traffic);
  LinkNodes(piece.oncoming, /*isReversed=*/true);
  if (style.closed) piece.tunnels.push_back(WholePieceTunnel());
  for (float z = 0; z <= length; z += Piece::edgeStep) {
    piece.leftEdge.push_back(At(z, -HalfWidth(z), RampHeight(z, halfRoadWidth)));
    piece.rightEdge.push_back(At(z, HalfWidth(z), RampHeight(z, halfRoadWidth)));
    if (hasNarrowRamp) piece.ramp.push_back(RampHeight(z, piece.rampCentre));
    if (RunOff(length / 2) > 0) piece.runOff.push_back(RunOff(z));
  }
}

Vector3 Piece::PositionAt(float z, float d, float h) const {
  const float step = std::clamp(z / edgeStep, 0.f, float(leftEdge.size()) - 1.001f);
  const size_t i = size_t(step);
  const Vector3 left = Lerp(leftEdge[i], leftEdge[i + 1], step - float(i));
  const Vector3 right = Lerp(rightEdge[i], rightEdge[i + 1], step - float(i));
  if (!ramp.empty()) h += Lerp(ramp[i], ramp[i + 1], step - float(i)) * RampProfile(d);
  constexpr float inner = PieceMaker::halfRoadWidth - 2;  // m; things further out belong to the road's edge
  if (!runOff.empty())
    d += std::copysign(Lerp(runOff[i], runOff[i + 1], step - float(i)) * std::clamp((std::abs(d) - inner) / 2, 0.f, 1.f), d);
  return (left + right) * 0.5f + Normalized(right - left) * d + Vector3(0, h, 0);
}
float Piece::Yaw(float z) const {
  const Vector3 direction = PositionAt(z + 2, 0) - PositionAt(z - 2, 0);
  return std::atan2(direction.x, direction.z);
}

Vector3 LampLight(const std::vector<Lamp>& lamps, const Vector3& position, const Vector3& normal) {
  Vector3 sum(0);
  for (const Lamp& lamp : lamps) {
    Vector3 toLamp = lamp.position - position;
    float distance = Magnitude(toLamp);
    if (distance > lamp.range) continue;
    float facing = std::max(0.f, Dot(normal, toLamp) / std::max(distance, 0.01f)) * 0.85f + 0.15f;
    float falloff = 1 - distance / lamp.range;
    sum += lamp.color * (facing * falloff * falloff);
  }
  return sum;
}

// Returns how much of the sky is visible from a place: nothing in closed areas, little under a gallery.
float PieceMaker::SkyVisibility(const Vector3& position) const {
  const AreaStyle& areaStyle = position.z < length / 2 ? style : next;
  float sky = areaStyle.closed ? 0 : 1;
  bool isInside =  // below the roof of a gallery, or the higher one of a tunnel between two areas
      std::abs(position.x - CentreX(position.z)) < 10.5f && position.y < LandHeight(position.z) + (&next == &style ? 6.9f : 8.2f);
  if (coverTo == 0 || !isInside) return sky;
  // m to the daylight at both ends; 99: none comes from a closed area
  float fromEntrance = style.closed ? 99 : position.z - coverFrom, toExit = next.closed ? 99 : coverTo - position.z;
  return std::min(sky, 1 - 0.8f * std::clamp(std::min(fromEntrance, toExit) / 12, 0.f, 1.f));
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
  Piece finished = Finish();
  if (!Display::IsOpen()) return finished;
  AddLods(*finished.scenery);
  for (auto part : {&Piece::road, &Piece::land}) AddLods(finished, part);
  return finished;
}

void PieceMaker::Finish(Mesh& mesh) const {
  BreakFacets(mesh);
  BakeLight(mesh);
  mesh.Weld();
}
Piece PieceMaker::Finish() {
  constexpr float minThickness = .8f;  // m; thinner things hide nothing
  piece.occluder = piece.scenery->SimplifiedShape(minThickness);
  for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) Finish(*mesh);
  piece.walls->Changed();
  piece.aboveWalls->Changed();
  piece.outside->Changed();
  piece.roof->Changed();
  piece.shadowCaster->shadow->Weld();
  piece.shadowCaster->shadow->Changed();
  piece.shadowCaster->bounds = piece.shadowCaster->shadow->bounds;
  piece.land->isGround = true;
  return std::move(piece);
}

// Returns the appearance of a row: its corners, their brightness, and whether there are arrows. All are scaled to metres that are
// equally noticeable.
std::vector<Vector3> PieceMaker::RowAppearance(float z, bool isRoad) const {
  constexpr float maxDistance = 100;                 // m; land further aside is also further away
  constexpr float lightWeight = 5, paintWeight = 2;  // m
  std::vector<Vector3> appearance{Vector3(0, 0, isRoad ? ArrowDirection(z) * paintWeight : 0)};
  for (int side : {-1, 1}) {
    const std::vector<SectionPoint>& section = style.Section(side);
    const int wall = style.Wall(side), first = isRoad ? 0 : wall, end = isRoad ? wall + 1 : int(section.size());
    for (int i = first; i < end && section[i].d < maxDistance; ++i) {
      const Vector3 corner = Corner(style, side, i, z);
      const Vector3 lamps = LampLight(piece.lamps, corner, Normalized(At(z, 0, 4) - corner));
      appearance.push_back(corner);
      appearance.push_back(glm::min(lamps * .5f, 1.f) * lightWeight);
      appearance.push_back(Vector3(0, SkyVisibility(corner) * lightWeight, 0));
    }
  }
  return appearance;
}

// Returns the fewest rows that show the ground within `tolerance` metres of all rows.
std::vector<float> PieceMaker::SimplifyRows(
    float tolerance, const std::vector<float>& allRows, const std::vector<std::vector<Vector3>>& appearances) {
  const auto isStraight = [&](size_t from, size_t to) {
    for (size_t row = from + 1; row < to; ++row)
      for (size_t i = 0; i < appearances[row].size(); ++i) {
        const float fraction = (allRows[row] - allRows[from]) / (allRows[to] - allRows[from]);
        if (Distance(appearances[row][i], Lerp(appearances[from][i], appearances[to][i], fraction)) > tolerance) return false;
      }
    return true;
  };
  std::vector<float> kept{allRows.front()};
  size_t from = 0;
  while (from + 1 < allRows.size()) {
    size_t to = from + 1;
    while (to + 1 < allRows.size() && isStraight(from, to + 1)) ++to;
    kept.push_back(allRows[to]);
    from = to;
  }
  return kept;
}

// Adds far copies of road and land with fewer rows. The rows at both ends stay, so that no gap opens to the next piece.
void PieceMaker::AddLods(Piece& finished, Owned<Mesh> Piece::*part) {
  if (rampEnd > 0) return;         // a ramp ends between two rows
  constexpr float maxRatio = .7f;  // a copy that saves little isn't worth its memory
  const std::vector<float> allRows = std::exchange(rows, {});
  std::vector<std::vector<Vector3>> appearances;
  piece.lamps = finished.lamps;
  for (float z : allRows) appearances.push_back(RowAppearance(z, part == &Piece::road));
  Mesh* last = (finished.*part).get();
  size_t count = allRows.size();
  for (float tolerance : {.2f, .5f, 1.2f}) {
    rows = SimplifyRows(tolerance, allRows, appearances);
    if (float(rows.size()) > float(count) * maxRatio) continue;
    count = rows.size();
    piece = EmptyPiece();
    piece.lamps = finished.lamps;
    MakeRoad(style.road, 0, length);
    for (int side : {-1, 1}) MakeSide(style, side, 0, length);
    Finish(*(piece.*part));
    last->nextLod = std::move(piece.*part);
    last = last->nextLod.get();
    last->gridSize = tolerance * 1.5f;  // more noticeable against the sky than on a car
  }
  rows = allRows;
}

Piece MakePiece(Area area, Shape shape, uint32_t seed) { return PieceMaker(area, area, shape, seed).Make(); }

Piece MakeTransition(Area from, Area to, uint32_t seed) { return PieceMaker(from, to, Shape::Straight, seed).MakeTransition(); }

}  // namespace content
