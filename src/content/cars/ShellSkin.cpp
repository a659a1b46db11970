// The painted skin of a car's body: the walls from sill to shoulder, and the deck between the shoulders. Its faces lie between
// columns of points, which lead from the sill over the shoulder to the car's middle (SkinColumns.cpp). Row i of the faces lies
// between the points i and i + 1 of two columns.
#include "content/cars/CarShell.h"

namespace content {
namespace {

// Parts of the skin with hard edges between them, see FaceKind::smoothingGroup.
enum SmoothingGroup : uint8_t { belowFold, aboveFold, onLedge };

constexpr uint8_t layersOfDeck = shellLayer | deckLayer;

// Number of columns at each end of the car that have no deck of their own: they stand close together, so it would consist of
// slivers. BuildDeckEnd fills the gap with a single strip.
constexpr size_t endColumns = 5;

bool IsDeck(int row) { return row + 1 >= CarMeasures::wallRows; }

}  // namespace

void CarShell::BuildSkin() {
  const int rows = int(columns[0].size()) - 1;
  for (size_t i = 0; i + 1 < columns.size(); i++) {
    const Column& a = columns[i];
    const Column& b = columns[i + 1];
    for (int row = 0; row < rows; row++) {
      if (!HasFace(i, row)) continue;
      const uint8_t layer = IsDeck(row) ? layersOfDeck : uint8_t(shellLayer);
      sheet.AddQuad(a[row], b[row], b[row + 1], a[row + 1], {.layer = layer, .smoothingGroup = SmoothingGroupOf(i, row)});
    }
  }
  BuildDeckEnd(Face::Front);
  BuildDeckEnd(Face::Rear);
  sheet.Smooth(Crease{.degrees = 64});
  SmoothDeck();
}

// Returns whether the skin has a face between this column and the next one, above the row.
bool CarShell::HasFace(size_t column, int row) const {
  const bool isAtEnd = column < endColumns || column + 1 >= columns.size() - endColumns;
  if (IsDeck(row) && isAtEnd) return false;
  // The walls and the first row of the deck are complete. Further in, the deck has a gap below the cabin.
  const bool isComplete = row < wallRows;
  return isComplete || !IsUnderCabin(columns[column][row]);
}

// The ledge of the rear bumper has hard edges on both sides. So has the fold on the flank, if there is one.
uint8_t CarShell::SmoothingGroupOf(size_t column, int row) const {
  const bool isOnTailFace = column + cornerColumns >= columns.size();
  if (isOnTailFace && row == ledgeRow) return onLedge;
  if (isOnTailFace && row > ledgeRow) return aboveFold;
  return HasFold() && row >= foldRow ? aboveFold : belowFold;
}

// Returns whether the cabin hides this place of the deck.
bool CarShell::IsUnderCabin(Vector3 position) const {
  // How far the deck continues below the cabin, from the windscreen, the rear window and the side windows, in m
  constexpr float behindWindscreen = .30f, aheadOfRearGlass = .36f, insideWindows = .12f;
  // 0 at the windscreen, 1 at the rear glass
  const float progress = Clamp01((shape.cowl - position.z) / (shape.cowl - shape.deckStart));
  const float cabinHalfWidth = HalfWidth(position.z) - shape.glassInset - shape.cabinTaper * progress;
  const bool isBetweenScreens = position.z < shape.cowl - behindWindscreen && position.z > shape.deckStart + aheadOfRearGlass;
  return isBetweenScreens && position.x < cabinHalfWidth - insideWindows;
}

// Adds the strip that replaces the deck at one end of the car.
void CarShell::BuildDeckEnd(Face end) {
  const auto columnFromEnd = [&](size_t i) -> const Column& { return columns[end == Face::Rear ? columns.size() - 1 - i : i]; };
  // The strip's two edges, both from the car's middle outwards: the upper edge of the wall, and the first column that has a deck.
  std::vector<Vector3> edge;
  for (size_t i = 0; i <= endColumns; i++) edge.push_back(columnFromEnd(i)[wallRows - 1]);
  const Column& column = columnFromEnd(endColumns);
  const std::vector<Vector3> deckRow(column.rbegin(), column.rend() - (wallRows - 1));
  Stitch(edge, deckRow, end);
}

// Adds triangles between two lines that both run outwards from the middle of the car.
void CarShell::Stitch(const std::vector<Vector3>& edge, const std::vector<Vector3>& deckRow, Face end) {
  const FaceKind kind{.layer = layersOfDeck, .smoothingGroup = HasFold() ? aboveFold : belowFold};
  size_t onEdge = 0;
  size_t onDeck = 0;
  while (onEdge + 1 < edge.size() || onDeck + 1 < deckRow.size()) {
    const bool isEdgeDone = onEdge + 1 == edge.size();
    const bool isDeckDone = onDeck + 1 == deckRow.size();
    // Continues along the line whose next point is nearer to the car's middle.
    const bool continuesOnEdge = isDeckDone || (!isEdgeDone && edge[onEdge + 1].x < deckRow[onDeck + 1].x);
    const Vector3 next = continuesOnEdge ? edge[onEdge + 1] : deckRow[onDeck + 1];
    if (end == Face::Front) sheet.AddTriangle(edge[onEdge], next, deckRow[onDeck], kind);
    else sheet.AddTriangle(edge[onEdge], deckRow[onDeck], next, kind);
    if (continuesOnEdge) onEdge++;
    else onDeck++;
  }
}

// Smooths the deck's shading. Its thin faces have noisy normals, so they get those of the ideal surface, and along the edge those
// of the wall below.
void CarShell::SmoothDeck() {
  std::unordered_map<uint64_t, Vector3> wallNormals;  // by position
  for (const Triangle& t : sheet.triangles) {
    const bool isWall = !(t.layer & deckLayer);
    if (!isWall) continue;
    for (const Vertex& v : t.corners) wallNormals[PositionKey(v.position)] = v.normal;
  }

  for (Triangle& t : sheet.triangles) {
    const bool isDeck = t.layer & deckLayer;
    if (!isDeck) continue;
    for (Vertex& v : t.corners) {
      const auto wall = wallNormals.find(PositionKey(v.position));
      v.normal = wall != wallNormals.end() ? wall->second : DeckNormal(v.position.x, v.position.z);
    }
  }
}

}  // namespace content
