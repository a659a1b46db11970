// An air scoop on the bonnet, or an engine that sticks out of it. Only the right half is built; SheetMetal::Mirror adds the left
// half.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class BonnetScoop : public CarDetails {
 public:
  BonnetScoop(CarShell& shell, float middleZ);
  void Build();

 private:
  void BuildShaker();
  void BuildBlower();
  // bottom: m above the scoop's foot; ahead: m ahead of the scoop's middle
  void AddBlock(float bottom, float ahead, Vector3 size, Finish finish);
  float BonnetHeight(float ahead) const { return shell.DeckHeight(0, middleZ + ahead); }

  static constexpr float slopeReach = .2f;  // m ahead of the middle and behind it, between which the bonnet's slope is measured
  static constexpr float footDepth = .03f;  // m below the bonnet, to avoid gaps
  const float middleZ;
  const float footHeight;  // needs middleZ, so it comes after it
};

}  // namespace

BonnetScoop::BonnetScoop(CarShell& shell, float middleZ)
    : CarDetails(shell), middleZ(middleZ), footHeight(std::min(BonnetHeight(-slopeReach), BonnetHeight(slopeReach)) - footDepth) {}

void BonnetScoop::Build() {
  if (shape.dome == Dome::Shaker) BuildShaker();
  if (shape.dome == Dome::Blower || shape.dome == Dome::Tower) BuildBlower();
}

void BonnetScoop::AddBlock(float bottom, float ahead, Vector3 size, Finish finish) {
  const float bevel = std::min(.02f, size.y * .3f);
  sheet.AddHalfBlock({0, footHeight + bottom + size.y / 2, middleZ + ahead}, size, bevel, finish, CarPart::Hood);
}

// Builds an air scoop that follows the bonnet's slope, and sinks into the bonnet towards the rear.
void BonnetScoop::BuildShaker() {
  constexpr float sinking = .18f;  // m for each metre to the rear
  const size_t firstTriangle = sheet.triangles.size();
  AddBlock(-.08f, 0, {.44f, .16f, .42f}, Finish::Paint);
  AddBlock(0, .205f, {.38f, .05f, .02f}, Finish::Gap);  // its mouth

  const float slope = (BonnetHeight(slopeReach) - BonnetHeight(-slopeReach)) / (2 * slopeReach);
  const float rise = BonnetHeight(0) - footDepth - footHeight;  // m at the middle
  for (size_t i = firstTriangle; i < sheet.triangles.size(); ++i) {
    for (Vertex& v : sheet.triangles[i].corners) v.position.y += rise + (slope + sinking) * (v.position.z - middleZ);
  }
}

// Builds an engine with a supercharger, and an air scoop on top of it.
void BonnetScoop::BuildBlower() {
  const bool isTower = shape.dome == Dome::Tower;
  const float engineHeight = isTower ? .2f : .11f, scoopHeight = isTower ? .13f : .09f;
  AddBlock(0, 0, {.34f, engineHeight, .44f}, Finish::Chrome);
  const Vector3 ribSize(.37f, engineHeight - .05f, .03f);
  for (float ahead : {-.14f, -.05f, .04f, .13f}) AddBlock(.04f, ahead, ribSize, Finish::Plastic);
  AddBlock(engineHeight, .02f, {.42f, scoopHeight, .30f}, isTower ? Finish::Chrome : Finish::Paint);
  AddBlock(engineHeight + .02f, .165f, {.36f, isTower ? .09f : .05f, .02f}, Finish::Gap);  // the scoop's mouth
}

void AddBonnetScoop(CarShell& shell, float z) { BonnetScoop(shell, z).Build(); }

}  // namespace content
