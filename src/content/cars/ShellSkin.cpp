// The painted skin of a car's body: the walls from sill to shoulder, and the deck between the shoulders.
#include <algorithm>
#include <cmath>
#include "content/cars/CarShell.h"

namespace content {
namespace {

struct ProfilePoint {
  float height;  // fraction of the way from sill to shoulder
  float inset;   // m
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

enum SmoothingGroup : uint8_t { belowFold, aboveFold, onLedge };  // of the skin; see Triangle::smoothingGroup

}  // namespace

// Near a wheel the flank is widened to one upright plane, so that the arch has an even edge.
float CarShell::FlaredX(float x, float z, float y, float heightFraction) const {
  float result = x;
  for (auto [axle, radius] : axles) {
    const float distance = Magnitude(Vector2(z - axle, y - radius));  // from the hub
    const float nearArch = 1 - glm::smoothstep(radius * 1.10f, radius * 1.10f + shape.flareReach, distance);
    const float belowShoulder = 1 - glm::smoothstep(0.80f, 1.0f, heightFraction);
    const float weight = nearArch * belowShoulder;
    result = std::max(result, LerpUnclamped(x, HalfWidth(axle) + shape.flare, weight));
  }
  return result;
}

// Returns one upright line of the shell: the wall from sill to shoulder, then the deck from shoulder to the middle of the car.
std::vector<Vector3> CarShell::ShellColumn(size_t i) const {
  const Profile& side = sideProfiles[int(shape.side)];
  // How far the outline faces ahead, back and sideways here; the profiles are mixed by these weights.
  const Vector2 normal = outlineNormals[i];
  const float frontWeight = std::pow(std::max(normal.y, 0.0f), 1.3f);
  const float rearWeight = std::pow(std::max(-normal.y, 0.0f), 1.3f);
  const float flankWeight = std::max(0.0f, 1 - frontWeight - rearWeight);
  const auto heightFraction = [&](int row) {
    return side[row].height * flankWeight + noseProfile[row].height * frontWeight + tailProfile[row].height * rearWeight;
  };

  // Doors may be hollow, but ahead of the front wheel and behind the rear one the flank is plain.
  const float z = outline[i].y;
  const float behindFrontWheel = 1 - glm::smoothstep(frontAxle - 0.15f, frontAxle + 0.1f, z);
  const float doorWeight = glm::smoothstep(rearAxle - 0.1f, rearAxle + 0.15f, z) * behindFrontWheel;
  constexpr std::array plainInsets{.050f, .014f, .004f, .0f, .0f};  // of the lower rows; m
  const auto flankInset = [&](int row) {
    return row < int(plainInsets.size()) ? LerpUnclamped(plainInsets[row], side[row].inset, doorWeight) : side[row].inset;
  };
  const auto pointAt = [&](int row) {
    return InsetOutline(i, flankInset(row), noseProfile[row].inset * shape.noseLean, tailProfile[row].inset * shape.tailLean);
  };

  // Where the bumper is cut away, the rows below its ledge move up.
  const Vector2 shoulderPoint = pointAt(wallRows - 1);
  const float bottom = BottomHeight(outline[i].y), top = DeckHeight(shoulderPoint.x, shoulderPoint.y);
  const float ledgeHeight = (top - bottom) * heightFraction(ledgeRow);
  const float cut = std::min(BumperCutHeight(outline[i]), ledgeHeight - .05f);

  std::vector<Vector3> column;
  for (int row = 0; row < wallRows; row++) {
    const Vector2 point = pointAt(row);
    float y = LerpUnclamped(bottom, top, heightFraction(row));
    if (row < ledgeRow) y += cut * (1 - heightFraction(row) / heightFraction(ledgeRow));
    const float x = LerpUnclamped(point.x, FlaredX(point.x, point.y, y, heightFraction(row)), flankWeight);
    column.push_back({x, y, point.y});
  }
  // The wall's upper edge can lie beside the deck's ideal surface. This error fades towards the middle.
  const Vector3 edge = column.back();
  for (float inward : {.05f, .13f, .25f, .42f, .62f, .82f, 1.f}) {
    const float x = edge.x * (1 - inward);
    column.push_back({x, DeckHeight(x, edge.z) + (edge.y - DeckHeight(edge.x, edge.z)) * (1 - inward), edge.z});
  }
  return column;
}

float CarShell::TailFootInset() const { return tailProfile[0].inset * shape.tailLean; }

bool CarShell::IsUnderCabin(Vector3 position) const {
  const float progress = Clamp01((shape.cowl - position.z) / (shape.cowl - shape.deckStart));  // from windscreen to rear glass
  const float cabinHalfWidth = HalfWidth(position.z) - shape.glassInset - shape.cabinTaper * progress;
  const bool isBetweenScreens = position.z < shape.cowl - 0.30f && position.z > shape.deckStart + 0.36f;
  return isBetweenScreens && position.x < cabinHalfWidth - 0.12f;
}

void CarShell::BuildSkin() {
  std::vector<std::vector<Vector3>> columns;
  for (size_t i = 0; i < outline.size(); i++) columns.push_back(ShellColumn(i));
  // The shoulder line of most cars is a true fold; on round ones the light runs softly over it.
  constexpr int foldRow = 5;
  const bool hasFold = shape.side != SideLine::Round;
  const int rows = int(columns[0].size());
  for (size_t i = 0; i + 1 < columns.size(); i++) {
    const bool isTail = i + cornerColumns >= columns.size();
    for (int j = 0; j + 1 < rows; j++) {
      const bool isDeck = j + 1 >= wallRows;
      const bool isAtEnd = i < endColumns || i + 1 >= columns.size() - endColumns;
      if (isDeck && isAtEnd) continue;
      if (j >= wallRows && IsUnderCabin(columns[i][j])) continue;
      uint8_t smoothingGroup = belowFold;
      if (isTail && j == ledgeRow) smoothingGroup = onLedge;
      else if ((hasFold && j >= foldRow) || (isTail && j > ledgeRow)) smoothingGroup = aboveFold;
      sheet.AddQuad(columns[i][j], columns[i + 1][j], columns[i + 1][j + 1], columns[i][j + 1], Finish::Paint,
          isDeck ? shellLayer | deckLayer : shellLayer, smoothingGroup);
    }
  }

  // At the ends the deck's rows would be extremely narrow, so one strip replaces them.
  for (bool isRear : {false, true}) {
    const auto columnFromEnd = [&](size_t i) -> const std::vector<Vector3>& {
      return columns[isRear ? columns.size() - 1 - i : i];
    };
    std::vector<Vector3> edge;
    for (size_t i = 0; i <= endColumns; i++) edge.push_back(columnFromEnd(i)[wallRows - 1]);
    const std::vector<Vector3>& innerColumn = columnFromEnd(endColumns);
    const std::vector<Vector3> deckRow(innerColumn.rbegin(), innerColumn.rend() - (wallRows - 1));
    Stitch(edge, deckRow, /*isReversed=*/!isRear, hasFold ? aboveFold : belowFold);
  }

  sheet.Smooth(Crease{64});
  SmoothDeck(columns);
}

// Triangles between two lines that both run outwards from the middle of the car.
void CarShell::Stitch(const std::vector<Vector3>& a, const std::vector<Vector3>& b, bool isReversed, uint8_t smoothingGroup) {
  size_t i = 0, j = 0;
  while (i + 1 < a.size() || j + 1 < b.size()) {
    const bool advancesA = j + 1 == b.size() || (i + 1 < a.size() && a[i + 1].x < b[j + 1].x);
    const Vector3 next = advancesA ? a[i + 1] : b[j + 1];
    if (isReversed) sheet.Add(a[i], next, b[j], Finish::Paint, shellLayer | deckLayer, smoothingGroup);
    else sheet.Add(a[i], b[j], next, Finish::Paint, shellLayer | deckLayer, smoothingGroup);
    if (advancesA) i++;
    else j++;
  }
}

// The deck's thin faces have noisy normals, so it gets those of the ideal surface, and along the edge those of the wall below.
void CarShell::SmoothDeck(const std::vector<std::vector<Vector3>>& columns) {
  std::vector<Vector3> edgeNormals(columns.size(), Vector3(0, 1, 0));  // by column
  const auto columnWithEdgeAt = [&](Vector3 position) -> std::optional<size_t> {
    for (size_t i = 0; i < columns.size(); i++)
      if (Distance(columns[i][wallRows - 1], position) < 1e-4f) return i;
    return {};
  };
  for (const Triangle& t : sheet.triangles) {
    if (t.layer & deckLayer) continue;
    for (const Vertex& v : t.corners)
      if (const auto column = columnWithEdgeAt(v.position)) edgeNormals[*column] = v.normal;
  }
  for (Triangle& t : sheet.triangles) {
    if (!(t.layer & deckLayer)) continue;
    for (Vertex& v : t.corners) {
      const auto column = columnWithEdgeAt(v.position);
      v.normal = column ? edgeNormals[*column] : DeckNormal(v.position.x, v.position.z);
    }
  }
}

}  // namespace content
