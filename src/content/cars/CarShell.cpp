#include "content/cars/CarShell.h"
#include <algorithm>
#include <cmath>
#include "content/cars/PartLooks.h"
#include "engine/core/Hermite.h"

namespace content {
// The painted skin from sill to bonnet, and the holes for the wheels.

namespace {
struct ProfilePoint {
  float height, inset;  // height: fraction of the way from sill to shoulder; inset in metres
};
using Profile = std::array<ProfilePoint, 10>;

// One for each SideLine, from the sill upwards.
const Profile sideProfiles[] = {
    // Round: a full belly, a soft shoulder
    {{{0, .100f}, {.06f, .062f}, {.18f, .028f}, {.36f, .006f}, {.52f, .0f}, {.66f, .006f}, {.79f, .024f}, {.89f, .050f},
        {.96f, .085f}, {1, .130f}}},
    // Crisp: flat flank under one hard edge
    {{{0, .090f}, {.06f, .058f}, {.20f, .040f}, {.38f, .032f}, {.56f, .020f}, {.72f, .0f}, {.80f, .024f}, {.89f, .042f},
        {.96f, .060f}, {1, .085f}}},
    // Modern: the sill kicks out, the door is hollow, the shoulder catches the light
    {{{0, .060f}, {.08f, .008f}, {.16f, .048f}, {.34f, .062f}, {.54f, .044f}, {.70f, .0f}, {.79f, .022f}, {.89f, .038f},
        {.96f, .062f}, {1, .100f}}},
    // Wasp: deep hollow for the side intakes
    {{{0, .050f}, {.07f, .004f}, {.16f, .030f}, {.34f, .075f}, {.54f, .060f}, {.74f, .0f}, {.84f, .014f}, {.91f, .032f},
        {.97f, .062f}, {1, .110f}}},
    // Keel: one sharp edge all round, below which the body draws in
    {{{0, .135f}, {.07f, .098f}, {.20f, .062f}, {.36f, .034f}, {.50f, .014f}, {.63f, .0f}, {.76f, .030f}, {.87f, .058f},
        {.95f, .088f}, {1, .125f}}}};
const Profile noseProfile = {{{0, .085f}, {.07f, .020f}, {.18f, .0f}, {.34f, .004f}, {.50f, .016f}, {.66f, .034f}, {.79f, .060f},
    {.89f, .095f}, {.96f, .145f}, {1, .215f}}};
// The rear bumper ends in a ledge, which catches the light; lamps and plate stand above it.
constexpr int ledgeRow = 3;
const Profile tailProfile = {{{0, .200f}, {.07f, .140f}, {.18f, .066f}, {.39f, .0f}, {.435f, .038f}, {.66f, .045f}, {.79f, .052f},
    {.89f, .059f}, {.96f, .069f}, {1, .093f}}};
}  // namespace

float CarShell::HalfWidth(float z) const { return maxHalfWidth * plan(z); }

// Height of hood, deck and the plane under the cabin.
float CarShell::DeckHeight(float x, float z) const {
  // inward: 0 at the shoulder, which lies 10 cm inside the widest line, and 1 in the car's middle.
  float edge = HalfWidth(z) - 0.10f, inward = Clamp(1 - x / edge, 0.0f, 1.0f);
  float rise = centreHeight(z) - shoulderHeight(z);
  // A middle that is higher than the shoulders makes a crown; a lower one makes a valley between the wings.
  float crown = 1 - std::pow(1 - inward, 2.4f), valley = glm::smoothstep(0.0f, 0.62f, inward);
  return shoulderHeight(z) + rise * (rise > 0 ? crown : valley);
}

std::vector<Vector2> Circle(Vector2 centre, float radius, int sides) {
  std::vector<Vector2> points;
  for (int i = 0; i < sides; i++) {
    float angle = (i + 0.5f) * 2 * Pi / sides;
    points.push_back(centre + radius * Vector2(std::cos(angle), std::sin(angle)));
  }
  return points;
}
std::vector<Vector2> Rectangle(Vector2 low, Vector2 high) { return {low, {high.x, low.y}, high, {low.x, high.y}}; }

float Profile6::operator()(float z) const {
  if (z >= positions[0]) return values[0];
  if (z <= positions[5]) return values[5];
  int i = 0;
  while (z < positions[i + 1]) i++;
  const float length = positions[i] - positions[i + 1];
  return Hermite(values[i], Slope(i) * length, values[i + 1], Slope(i + 1) * length, (positions[i] - z) / length);
}

float Profile6::Slope(int i) const {
  const auto step = [&](int k) { return (values[k + 1] - values[k]) / (positions[k] - positions[k + 1]); };
  if (i == 0) return step(0);
  if (i == 5) return step(4);
  const float a = step(i - 1), b = step(i);
  return a * b <= 0 ? 0 : 2 * a * b / (a + b);
}

CarShell::CarShell(const CarShape& carShape, const PartStyles& partStyles) : shape(WithParts(carShape, partStyles)) {
  frontAxle = shape.wheelBase * 0.5f;
  rearAxle = -frontAxle;
  nose = frontAxle + shape.frontOverhang;
  tail = nose - shape.length;
  maxHalfWidth = shape.width * 0.5f;
  rearRadius = shape.wheelRadius * shape.rearWheelScale;
  axles = {{frontAxle, shape.wheelRadius}, {rearAxle, rearRadius}};
  for (int i = 1; i <= shape.extraAxles; i++) axles.push_back({rearAxle + i * rearRadius * 2.25f, rearRadius});
  // The body needs some metal above its wheel arches.
  for (int rear = 0; rear < 2; rear++) {
    float& heightAboveAxle = shape.shoulder[rear ? 4 : 1];
    heightAboveAxle = std::max(heightAboveAxle, (rear ? rearRadius : shape.wheelRadius) * 2.055f + 0.105f);
  }
  // Where the rear wheel stands close to the tail, the bumper's foot keeps clear of its arch.
  const float behindArch = rearAxle - rearRadius * 1.055f - .04f - tail;
  shape.tailLean = std::min(shape.tailLean, behindArch / .2f);
  std::array<float, 6> positions{nose - shape.noseCurveLength * 0.5f, frontAxle, shape.cowl - 0.05f,
      (shape.cowl + rearAxle) * 0.5f - 0.1f, rearAxle, tail + 0.05f};
  shoulderHeight = {positions, shape.shoulder};
  centreHeight = {positions, shape.centreline};
  plan = {positions, shape.plan};
}

Vector3 CarShell::DeckNormal(float x, float z) const {
  const float e = 0.02f;
  return Normalized(Vector3(
      x > 0 ? DeckHeight(std::max(x - e, 0.0f), z) - DeckHeight(x + e, z) : 0, 2 * e, DeckHeight(x, z - e) - DeckHeight(x, z + e)));
}

// Bottom edge of the shell, from the front lip over the sill to the rear valance.
float CarShell::BottomHeight(float z) const {
  float front = glm::smoothstep(frontAxle, frontAxle + 0.45f, z), rear = glm::smoothstep(rearAxle - 0.3f, rearAxle - 0.65f, z);
  return LerpUnclamped(LerpUnclamped(shape.sill, shape.chin, front), shape.tailChin, rear);
}

float CarShell::InnerTyreX() const { return HalfWidth(rearAxle) - shape.tyreWidth - .02f; }

// Height by which the bumper is cut away behind the rear wheels, at a point of the outline, so that cars behind see the tyres.
float CarShell::BumperCutHeight(Vector2 point) const {
  return std::max(rearRadius * 1.6f - BottomHeight(point.y), 0.f) * glm::smoothstep(rearAxle - .2f, rearAxle - .4f, point.y) *
      glm::smoothstep(InnerTyreX() - .12f, InnerTyreX(), point.x);
}

void CarShell::MakeOutline() {
  const float fractions[cornerColumns] = {0, .2f, .4f, .57f, .70f, .80f, .88f, .94f, .98f};  // of the half width
  auto cornerPoint = [&](float end, float curveLength, float squareness, float fraction) {
    float z = end - curveLength, halfWidth = HalfWidth(z);
    float bulge = std::min(0.3f, 0.055f / std::abs(curveLength)) * fraction * fraction;  // no car's face is quite flat
    return Vector2(
        halfWidth * fraction, z + curveLength * (1 - bulge) * std::pow(1 - std::pow(fraction, squareness), 1 / squareness));
  };
  for (float f : fractions) outline.push_back(cornerPoint(nose, shape.noseCurveLength, shape.noseSquareness, f));
  float from = nose - shape.noseCurveLength, to = tail + shape.tailCurveLength;
  int steps = int(std::ceil((from - to) / 0.112f));  // a point every 11 cm
  for (int i = 0; i <= steps; i++) {
    float z = LerpUnclamped(from, to, float(i) / steps);
    outline.push_back({HalfWidth(z), z});
  }
  for (size_t i = cornerColumns; i-- > 0;)
    outline.push_back(cornerPoint(tail, -shape.tailCurveLength, shape.tailSquareness, fractions[i]));
  for (size_t i = 0; i < outline.size(); i++) {
    Vector2 a = outline[i ? i - 1 : 0], b = outline[std::min(i + 1, outline.size() - 1)];
    Vector2 normal = Normalized(Vector2(a.y - b.y, b.x - a.x));
    if (i == 0) normal = {0, 1};
    if (i + 1 == outline.size()) normal = {0, -1};
    outlineNormals.push_back(normal);
  }
}

// Returns an outline point moved inwards: by `side` on the flanks, by `front` and `rear` at the ends. Corners shrink as a whole and
// never fold over.
Vector2 CarShell::InsetOutline(size_t i, float side, float front, float rear) const {
  Vector2 point = outline[i];
  float halfWidth = HalfWidth(point.y), from = nose - shape.noseCurveLength, to = tail + shape.tailCurveLength;
  point.x *= 1 - side / halfWidth;
  if (point.y > from) point.y = from + (point.y - from) * std::max(0.1f, 1 - front / shape.noseCurveLength);
  if (point.y < to) point.y = to + (point.y - to) * std::max(0.1f, 1 - rear / shape.tailCurveLength);
  return point;
}

// Near a wheel the flank is widened to one upright plane, so that the arch has an even edge.
float CarShell::FlaredX(float x, float z, float y, float heightFraction) const {
  float result = x;
  for (auto [axle, radius] : axles) {
    float distance = Magnitude(Vector2(z - axle, y - radius));
    float weight = (1 - glm::smoothstep(radius * 1.10f, radius * 1.10f + shape.flareReach, distance)) *
        (1 - glm::smoothstep(0.80f, 1.0f, heightFraction));
    result = std::max(result, LerpUnclamped(x, HalfWidth(axle) + shape.flare, weight));
  }
  return result;
}

// Returns one upright line of the shell: the wall from sill to shoulder, then the deck from shoulder to the middle of the car.
std::vector<Vector3> CarShell::ShellColumn(size_t i) const {
  const Profile& side = sideProfiles[int(shape.side)];
  const float inwardFractions[] = {0, .05f, .13f, .25f, .42f, .62f, .82f, 1};
  Vector2 normal = outlineNormals[i];
  // How far the outline faces ahead, back and sideways here; the profiles are mixed by these weights.
  float frontWeight = std::pow(std::max(normal.y, 0.0f), 1.3f);
  float rearWeight = std::pow(std::max(-normal.y, 0.0f), 1.3f);
  float flankWeight = std::max(0.0f, 1 - frontWeight - rearWeight);
  // Doors may be hollow, but ahead of the front wheel and behind the rear one the flank is plain.
  float z = outline[i].y,
        doorWeight =
            glm::smoothstep(rearAxle - 0.1f, rearAxle + 0.15f, z) * (1 - glm::smoothstep(frontAxle - 0.15f, frontAxle + 0.1f, z));
  const float plainInsets[] = {.050f, .014f, .004f, .0f, .0f};
  auto flankInset = [&](int j) { return j < 5 ? LerpUnclamped(plainInsets[j], side[j].inset, doorWeight) : side[j].inset; };
  auto pointAt = [&](int j) {
    return InsetOutline(i, flankInset(j), noseProfile[j].inset * shape.noseLean, tailProfile[j].inset * shape.tailLean);
  };
  auto heightFraction = [&](int j) {
    return side[j].height * flankWeight + noseProfile[j].height * frontWeight + tailProfile[j].height * rearWeight;
  };

  Vector2 shoulderPoint = pointAt(wallRows - 1);
  float bottom = BottomHeight(outline[i].y), top = DeckHeight(shoulderPoint.x, shoulderPoint.y);
  // Where the bumper is cut away, the rows below its ledge move up.
  const float ledgeHeight = (top - bottom) * heightFraction(ledgeRow),
              cut = std::min(BumperCutHeight(outline[i]), ledgeHeight - .05f);
  std::vector<Vector3> column;
  for (int j = 0; j < wallRows; j++) {
    Vector2 p = pointAt(j);
    float y = LerpUnclamped(bottom, top, heightFraction(j));
    if (j < ledgeRow) y += cut * (1 - heightFraction(j) / heightFraction(ledgeRow));
    p.x = LerpUnclamped(p.x, FlaredX(p.x, p.y, y, heightFraction(j)), flankWeight);
    column.push_back({p.x, y, p.y});
  }
  Vector3 edge = column.back();
  for (int j = 1; j < 8; j++) {
    float x = edge.x * (1 - inwardFractions[j]);
    column.push_back({x, DeckHeight(x, edge.z) + (edge.y - DeckHeight(edge.x, edge.z)) * (1 - inwardFractions[j]), edge.z});
  }
  return column;
}

// Returns the point of the shell's wall at a height.
Vector3 CarShell::FlankPoint(size_t column, float height) const {
  const std::vector<Vector3> wall = ShellColumn(column);
  size_t i = 1;
  while (i + 1 < size_t(wallRows) && wall[i].y < height) i++;
  const Vector3 below = wall[i - 1], rise = wall[i] - below;
  return below + rise * Clamp01((height - below.y) / std::max(rise.y, .001f));
}

// Returns the first outline column behind `front` and the last one ahead of `rear`.
std::pair<size_t, size_t> CarShell::ColumnsBetween(float front, float rear) const {
  size_t from = 0, to = 0;
  for (size_t i = 0; i < outline.size(); i++) {
    if (!from && outline[i].y < front) from = i;
    if (outline[i].y > rear) to = i;
  }
  return {from, to};
}

// Returns a point on the front or rear face: x as a fraction of the half width, y as a fraction of the face's height.
Vector2 CarShell::PointOnFace(Face face, float x, float y) const {
  const float z = face == Face::Rear ? tail + 0.1f : nose - 0.15f;
  return {x * HalfWidth(z), LerpUnclamped(BottomHeight(z), DeckHeight(0.3f, z), y)};
}

// The seam between the front bumper and the front wing, which leans forward from the arch (.42 m high) to the lamp (.84 m).
Vector2 CarShell::SeamPoint(float y) const {
  float bottomZ = std::min(frontAxle + shape.wheelRadius + 0.05f, nose - 0.24f),
        topZ = nose - std::min(0.30f, shape.noseCurveLength * 0.6f);
  return {LerpUnclamped(bottomZ, std::max(topZ, bottomZ), (y - 0.42f) / 0.42f), y};
}

static constexpr float highestSeam = .84f;  // m; higher up, on trucks, the seam would end in front of the nose

// Height at which the seam turns inwards, to the bonnet's corner.
float CarShell::SeamTopHeight() const { return std::min(shoulderHeight(SeamPoint(.7f).x) - .03f, highestSeam); }

// Returns the flank's distance from the car's middle.
float CarShell::FlankX(float z, float y) const {
  Vector3 previous = FlankPoint(0, y);
  for (size_t i = 1; i < outline.size(); i++) {
    const Vector3 next = FlankPoint(i, y);
    if (next.z < z) return LerpUnclamped(previous.x, next.x, Clamp01((previous.z - z) / (previous.z - next.z)));
    previous = next;
  }
  return previous.x;
}

float CarShell::FlankXAtSeam(float y) const { return FlankX(SeamPoint(std::min(y, highestSeam)).x, y); }

void CarShell::Build() {
  MakeOutline();
  BuildSkin();
  BuildFloor();
  CutArches();
  BuildUnderside();
}

void CarShell::BuildSkin() {
  std::vector<std::vector<Vector3>> columns;
  for (size_t i = 0; i < outline.size(); i++) columns.push_back(ShellColumn(i));
  // The shoulder line of most cars is a true fold; on round ones the light runs softly over it (99: no fold).
  const int foldRow = shape.side == SideLine::Round ? 99 : 5, rows = int(columns[0].size());
  for (size_t i = 0; i + 1 < columns.size(); i++) {
    const bool isTail = i + cornerColumns >= columns.size();
    for (int j = 0; j + 1 < rows; j++) {
      bool isDeck = j + 1 >= wallRows;
      if (isDeck && (i < endColumns || i + 1 >= columns.size() - endColumns)) continue;
      // The deck under the cabin is invisible.
      Vector3 p = columns[i][j];
      const float cabinProgress = Clamp01((shape.cowl - p.z) / (shape.cowl - shape.deckStart));
      if (j >= wallRows && p.z < shape.cowl - 0.30f && p.z > shape.deckStart + 0.36f &&
          p.x < HalfWidth(p.z) - shape.glassInset - shape.cabinTaper * cabinProgress - 0.12f)
        continue;
      uint8_t smoothingGroup = 0;  // 0 below the fold, 1 above it; the ledge at the tail has a group of its own
      if (isTail && j == ledgeRow) smoothingGroup = 2;
      else if (j >= foldRow || (isTail && j > ledgeRow)) smoothingGroup = 1;
      sheet.AddQuad(columns[i][j], columns[i + 1][j], columns[i + 1][j + 1], columns[i][j + 1], Finish::Paint,
          isDeck ? shellLayer | deckLayer : shellLayer, smoothingGroup);
    }
  }
  // At the ends the deck's rows would be extremely narrow, so one strip replaces them.
  for (bool rear : {false, true}) {
    std::vector<Vector3> edge, line;
    for (size_t i = 0; i <= endColumns; i++) edge.push_back(columns[rear ? columns.size() - 1 - i : i][wallRows - 1]);
    const auto& innerColumn = columns[rear ? columns.size() - 1 - endColumns : endColumns];
    line.assign(innerColumn.rbegin(), innerColumn.rend() - (wallRows - 1));
    Stitch(edge, line, !rear, foldRow <= wallRows);
  }
  sheet.Smooth(Crease{64});
  SmoothDeck(columns);
}

// Triangles between two lines that both run outwards from the middle of the car.
void CarShell::Stitch(const std::vector<Vector3>& a, const std::vector<Vector3>& b, bool isReversed, uint8_t smoothingGroup) {
  size_t i = 0, j = 0;
  while (i + 1 < a.size() || j + 1 < b.size()) {
    bool advancesA = j + 1 == b.size() || (i + 1 < a.size() && a[i + 1].x < b[j + 1].x);
    Vector3 next = advancesA ? a[i + 1] : b[j + 1];
    if (isReversed) sheet.Add(a[i], next, b[j], Finish::Paint, shellLayer | deckLayer, smoothingGroup);
    else sheet.Add(a[i], b[j], next, Finish::Paint, shellLayer | deckLayer, smoothingGroup);
    if (advancesA) i++;
    else j++;
  }
}

// The deck's thin faces have noisy normals, so it gets those of the ideal surface, and along the edge those of the wall below.
void CarShell::SmoothDeck(const std::vector<std::vector<Vector3>>& columns) {
  std::vector<Vector3> edgeNormals(columns.size(), Vector3(0, 1, 0));
  auto edgeIndexAt = [&](Vector3 p) {
    for (size_t i = 0; i < columns.size(); i++)
      if (Distance(columns[i][wallRows - 1], p) < 1e-4f) return int(i);
    return -1;
  };
  for (const Triangle& t : sheet.triangles) {
    if (t.layer & deckLayer) continue;
    for (const Vertex& v : t.corners)
      if (int i = edgeIndexAt(v.position); i >= 0) edgeNormals[i] = v.normal;
  }
  for (Triangle& t : sheet.triangles)
    for (Vertex& v : t.corners)
      if (t.layer & deckLayer) {
        int i = edgeIndexAt(v.position);
        v.normal = i >= 0 ? edgeNormals[i] : DeckNormal(v.position.x, v.position.z);
      }
}

void CarShell::BuildFloor() {
  const float recess = .035f, rear = std::max(.12f, tailProfile[0].inset * shape.tailLean + recess);  // no shelf behind the bumper
  // Points from the middle outwards; where the bumper is cut away, the floor rises over the tyre.
  const auto crossSection = [&](size_t k) {
    const Vector2 point = InsetOutline(k, .1f, .1f, rear);
    const float cutHeight = BumperCutHeight(outline[k]), bottom = BottomHeight(outline[k].y) + .004f,
                innerX = cutHeight > 0 ? std::min(point.x, InnerTyreX()) : point.x;
    return std::array{Vector3(0, bottom, point.y), Vector3(innerX, bottom, point.y), Vector3(innerX, bottom + cutHeight, point.y),
        Vector3(point.x, bottom + cutHeight, point.y)};
  };
  for (size_t i = 0; i + 1 < outline.size(); i++) {
    const auto a = crossSection(i), b = crossSection(i + 1);
    for (size_t k = 0; k + 1 < a.size(); k++)
      sheet.AddQuad(a[k], b[k], b[k + 1], a[k + 1], k ? Finish::Underbody : Finish::Plastic, floorLayer);
    // Visible from behind, over the valance.
    if (b[0].z < rearAxle - rearRadius) sheet.AddQuad(a[1], b[1], b[0], a[0], Finish::Underbody, floorLayer);
  }
}

// The underside, which shows when a car rolls over: engine, drive shaft, axles and silencers.
void CarShell::BuildUnderside() {
  const size_t first = sheet.triangles.size();
  const auto add = [&](float x, float z, Vector3 size, Finish finish) {
    const Vector3 centre(x, BottomHeight(z) - .025f + size.y / 2, z);  // hardly below the car's own floor
    if (x == 0) sheet.AddHalfBlock(centre, size, .02f, finish);
    else sheet.AddBlock(centre, size, .02f, finish);
  };
  add(0, frontAxle - .1f, {.5f, .10f, .66f}, Finish::Disc);
  add(0, (frontAxle + rearAxle) / 2 - .15f, {.1f, .06f, shape.wheelBase - .6f}, Finish::Disc);
  for (float axle : {frontAxle, rearAxle}) add(0, axle, {2 * HalfWidth(axle) - .66f, .06f, .09f}, Finish::Disc);
  add(maxHalfWidth * .38f, 0, {.07f, .06f, shape.wheelBase - .7f}, Finish::Disc);
  add(maxHalfWidth * .45f, tail + .42f, {.34f, .07f, .22f}, Finish::Plastic);
  for (size_t i = first; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
}

void CarShell::CutArches() {
  for (auto [axle, radius] : axles) {
    float archRadius = radius * 1.055f + 0.012f;
    Vector2 centre(axle, radius + 0.012f);
    if (shape.cladding || shape.overfender > 0) {
      Tool archEdge;
      archEdge.outline = Circle(centre, archRadius + 0.055f, 40);
      archEdge.depth = -std::max(0.022f, shape.overfender);
      archEdge.wallFinish = shape.cladding ? Finish::Plastic : Finish::Paint;
      archEdge.finish = archEdge.wallFinish;
      sheet.Apply(archEdge);
    }
    Tool cut;
    cut.outline = Circle(centre, archRadius, 40);
    cut.layers = shellLayer | detailLayer;
    cut.removesInside = true;
    cut.depth = 0.30f;
    cut.wallFinish = Finish::Underbody;
    sheet.Apply(cut);
    Tool floorCut;
    floorCut.axis = {0, -1, 0};
    const float innerX = HalfWidth(axle) - 0.30f;
    floorCut.outline = {{innerX, axle - archRadius}, {maxHalfWidth + 0.1f, axle - archRadius},
        {maxHalfWidth + 0.1f, axle + archRadius}, {innerX, axle + archRadius}};
    floorCut.removesInside = true;
    floorCut.layers = floorLayer;
    sheet.Apply(floorCut);
    // The wheel house's inner wall.
    auto disc = Circle(centre, archRadius + 0.01f, 12);
    for (Vector2& p : disc) p.y = std::max(p.y, shape.sill);
    for (int i = 1; i + 1 < 12; i++) {
      Vector3 a(innerX, disc[0].y, disc[0].x), b(innerX, disc[i + 1].y, disc[i + 1].x), c(innerX, disc[i].y, disc[i].x);
      sheet.Add(a, b, c, Finish::Underbody, floorLayer);
      sheet.Add(a, c, b, Finish::Underbody, floorLayer);  // visible from behind on lifted cars
    }
  }
}

// Adds a marker on the car's centre line, or a pair beside it, of which `position` is the right one.
void CarShell::AddMarker(const std::string& name, CarPart part, Vector3 position) {
  if (position.x == 0) return markers.push_back({name, part, position});
  markers.push_back({name + "R", part, position});
  markers.push_back({name + "L", part == CarPart::DoorR ? CarPart::DoorL : part, position * Vector3(-1, 1, 1)});
}

// Places the lamp markers at the centre of the lit faces.
void CarShell::AddLampMarkers() {
  for (bool isRear : {false, true}) {
    Vector3 sum(0);
    float area = 0;
    for (const Triangle& triangle : sheet.triangles) {
      if (triangle.finish != (isRear ? Finish::LampRear : Finish::LampFront)) continue;
      Vector3 a = triangle.corners[0].position, b = triangle.corners[1].position, c = triangle.corners[2].position;
      float weight = Magnitude(Cross(b - a, c - a));
      sum += (a + b + c) / 3.0f * weight;
      area += weight;
    }
    // Hidden pop-up lamps have no lit faces, but still need a light position.
    Vector2 lampPoint = PointOnFace(Face::Front, .70f, .70f);
    Vector3 position = area > 0 ? sum / area : Vector3(lampPoint, nose - 0.15f);
    AddMarker(isRear ? "lampRear" : "lampFront", isRear ? CarPart::Rear : CarPart::Front, position);
  }
}

Car CarShell::Assemble() const {
  Car car = CarFromSheet(sheet);
  // Collisions with walls and traffic leave room for the mirrors.
  car.width = std::max(car.width, 2 * (HalfWidth(shape.cowl - .34f) + .145f));
  for (auto [axle, radius] : axles) {
    float x = HalfWidth(axle) + shape.flare * 0.9f + shape.overfender * 0.8f - 0.02f - shape.tyreWidth * 0.5f;
    for (float side : {-x, x}) car.wheels.push_back({{side, radius, axle}, radius, shape.tyreWidth});
  }
  car.markers = markers;
  car.rimFamily = shape.rim;
  car.rimPaint = LinearToSrgb(shape.rimPaint);
  car.whiteWalls = shape.chromeTrim;
  car.paint = LinearToSrgb(shape.paint);
  return car;
}

}  // namespace content
