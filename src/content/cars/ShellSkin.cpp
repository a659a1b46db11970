// The painted skin of a car's body: the walls from sill to shoulder, and the deck between the shoulders. It is woven from columns,
// lines of points that lead from the sill over the shoulder to the car's middle (SkinColumns.cpp). Row i of its faces lies between
// the points i and i + 1 of two columns.
#include <algorithm>
#include <cmath>
#include <optional>
#include "content/cars/CarShell.h"

namespace content {
namespace {

// Parts of the car's skin. Normals are only smoothed within each of them, see FaceKind::smoothingGroup.
enum SmoothingGroup : uint8_t { belowFold, aboveFold, onLedge };

constexpr uint8_t layersOfDeck = shellLayer | deckLayer;
// The columns of nose and tail stand close together, so the deck between them would consist of slivers. A single strip replaces it,
// over this many columns at each end; see BuildDeckEnd.
constexpr size_t endColumns = 5;

bool IsDeck(int row) { return row + 1 >= CarMeasures::wallRows; }

}  // namespace

void CarShell::BuildSkin() {
  const int rows = int(columns[0].size());
  for (size_t i = 0; i + 1 < columns.size(); i++)
    for (int row = 0; row + 1 < rows; row++) {
      if (!HasFace(i, row)) continue;
      sheet.AddQuad(columns[i][row], columns[i + 1][row], columns[i + 1][row + 1], columns[i][row + 1],
          {.layer = IsDeck(row) ? layersOfDeck : uint8_t(shellLayer), .smoothingGroup = SmoothingGroupOf(i, row)});
    }
  BuildDeckEnd(Face::Front);
  BuildDeckEnd(Face::Rear);
  sheet.Smooth(Crease{64});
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

// Adds the strip that replaces the deck's rows at one end of the car.
void CarShell::BuildDeckEnd(Face end) {
  const auto columnFromEnd = [&](size_t i) -> const Column& { return columns[end == Face::Rear ? columns.size() - 1 - i : i]; };
  std::vector<Vector3> edge;  // upper edge of the wall, from the car's middle outwards
  for (size_t i = 0; i <= endColumns; i++) edge.push_back(columnFromEnd(i)[wallRows - 1]);
  // The first column that has a deck, from the car's middle to the shoulder
  const Column& column = columnFromEnd(endColumns);
  const auto shoulder = column.begin() + (wallRows - 1);
  std::vector<Vector3> deckRow(shoulder, column.end());
  std::ranges::reverse(deckRow);
  Stitch(edge, deckRow, end);
}

// Adds triangles between two lines that both run outwards from the middle of the car.
void CarShell::Stitch(const std::vector<Vector3>& edge, const std::vector<Vector3>& deckRow, Face end) {
  const FaceKind kind{.layer = layersOfDeck, .smoothingGroup = HasFold() ? aboveFold : belowFold};
  size_t i = 0, k = 0;
  while (i + 1 < edge.size() || k + 1 < deckRow.size()) {
    // Continues along the line whose next point is nearer to the car's middle.
    const bool advancesOnEdge = k + 1 == deckRow.size() || (i + 1 < edge.size() && edge[i + 1].x < deckRow[k + 1].x);
    const Vector3 next = advancesOnEdge ? edge[i + 1] : deckRow[k + 1];
    if (end == Face::Front) sheet.AddTriangle(edge[i], next, deckRow[k], kind);
    else sheet.AddTriangle(edge[i], deckRow[k], next, kind);
    if (advancesOnEdge) i++;
    else k++;
  }
}

// Smooths the deck's shading. Its thin faces have noisy normals, so they get those of the ideal surface, and along the edge those
// of the wall below.
void CarShell::SmoothDeck() {
  std::vector<Vector3> edgeNormals(columns.size(), Vector3(0, 1, 0));  // normal at the deck's edge, for each column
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
