// Additional lamps at the nose, and the front bumper, which players can replace.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class FrontDetails : public FaceDetails {
 public:
  explicit FrontDetails(CarShell& shell) : FaceDetails(shell, Face::Front) {}
  void PressFogLamp(float x);  // x: fraction of the half width
  void AddRallyLamp(float x);
  void AssignBumper();
};

}  // namespace

void FrontDetails::PressFogLamp(float x) {
  constexpr float y = .24f;  // fraction of the face's height
  PressRound({x, y}, .047f, Finish::Chrome, -.01f, Finish::Chrome);
  PressRound({x, y}, .037f, Finish::LampLens, .008f, Finish::Chrome);
}

// Adds a round lamp ahead of the grille. It belongs to the bumper, so players replace both together.
void FrontDetails::AddRallyLamp(float x) {
  constexpr int sides = 14;
  constexpr float radius = .098f, length = .12f;  // m
  const Vector3 center(x * shell.maxHalfWidth, PointOnFace(0, .50f).y, shell.nose + .05f);

  // Adds a disc that is smaller than the lamp, and lies ahead of its front edge. Returns the disc's corners.
  const auto addDisc = [&](float relativeSize, float ahead, Finish finish) {
    std::vector<Vector3> corners;
    for (Vector2 point : Circle(center, radius * relativeSize, sides)) corners.push_back({point, center.z + ahead});
    sheet.AddPlate(corners, Vector3Forward, finish, CarPart::Front);
    return corners;
  };
  const std::vector<Vector3> edge = addDisc(1, 0, Finish::Chrome);
  addDisc(.88f, .004f, Finish::LampLens);
  addDisc(.55f, .008f, Finish::LampFront);

  for (size_t i = 0; i < edge.size(); ++i) {  // the housing, which reaches back from the edge
    const Vector3 a = edge[i], b = edge[(i + 1) % edge.size()], back(0, 0, length);
    sheet.AddPlate({a, b, b - back, a - back}, (a + b) / 2.f - center, Finish::Plastic, CarPart::Front);
  }
}

// Makes everything ahead of the bumper's seam a part of its own. The seam leans forward, but must not end in front of the nose.
void FrontDetails::AssignBumper() {
  const float aboveNose = std::max(shell.shoulderHeight(shell.nose), shell.centerHeight(shell.nose)) + .1f;  // height
  const float aheadOfNose = shell.nose + .2f;                                                                // z
  const float seamTop = std::min(shell.SeamZ(aboveNose), shell.nose);                                        // z
  AssignPart(CarPart::Front, {shell.SeamPoint(0), {aheadOfNose, 0}, {aheadOfNose, aboveNose}, {seamTop, aboveNose}});
}

void AddFrontDetails(CarShell& shell) {
  FrontDetails details(shell);
  if (shell.shape.noseTrim == NoseTrim::Lamps)
    for (float x : {.70f, .83f}) details.PressFogLamp(x);
  if (shell.shape.rallyLamps)
    for (float x : {.20f, .52f}) details.AddRallyLamp(x);
  details.AssignBumper();
}

}  // namespace content
