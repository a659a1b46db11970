// An air scoop on the bonnet, or an engine that sticks out of it. Only the right half is built; SheetMetal::Mirror adds the left
// half.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class BonnetDome : public CarDetails {
 public:
  BonnetDome(CarShell& shell, float middleZ);
  void Build();

 private:
  void BuildShaker();
  void BuildBlower();
  // bottom: m above the dome's foot; ahead: m ahead of the dome's middle
  void AddBlock(float bottom, float ahead, Vector3 size, Finish finish);
  float BonnetHeight(float ahead) const { return shell.DeckHeight(0, z + ahead); }

  static constexpr float halfLength = .2f, sunkIn = .03f;  // m; sunkIn: depth of the dome's foot below the bonnet, to avoid gaps
  const float z;                                           // middle of the dome
  const float foot;                                        // height
};

}  // namespace

BonnetDome::BonnetDome(CarShell& shell, float middleZ)
    : CarDetails(shell), z(middleZ), foot(std::min(BonnetHeight(-halfLength), BonnetHeight(halfLength)) - sunkIn) {}

void BonnetDome::Build() {
  if (shape.dome == Dome::Shaker) BuildShaker();
  if (shape.dome == Dome::Blower || shape.dome == Dome::Tower) BuildBlower();
}

void BonnetDome::AddBlock(float bottom, float ahead, Vector3 size, Finish finish) {
  const float bevel = std::min(.02f, size.y * .3f);
  sheet.AddHalfBlock({0, foot + bottom + size.y / 2, z + ahead}, size, bevel, finish, CarPart::Hood);
}

// Builds an air scoop that follows the bonnet's slope, and sinks into the bonnet towards the rear.
void BonnetDome::BuildShaker() {
  constexpr float sinking = .18f;  // m for each metre to the rear
  const size_t first = sheet.triangles.size();
  AddBlock(-.08f, 0, {.44f, .16f, .42f}, Finish::Paint);
  AddBlock(0, .205f, {.38f, .05f, .02f}, Finish::Gap);  // its mouth

  const float slope = (BonnetHeight(halfLength) - BonnetHeight(-halfLength)) / (2 * halfLength);
  const float rise = BonnetHeight(0) - sunkIn - foot;
  for (size_t i = first; i < sheet.triangles.size(); i++)
    for (Vertex& v : sheet.triangles[i].corners) v.position.y += rise + (slope + sinking) * (v.position.z - z);
}

// Builds an engine with a supercharger, and an air scoop on top of it.
void BonnetDome::BuildBlower() {
  const bool isTower = shape.dome == Dome::Tower;
  const float engineHeight = isTower ? .2f : .11f, scoopHeight = isTower ? .13f : .09f;
  AddBlock(0, 0, {.34f, engineHeight, .44f}, Finish::Chrome);
  const Vector3 ribSize(.37f, engineHeight - .05f, .03f);
  for (float ahead : {-.14f, -.05f, .04f, .13f}) AddBlock(.04f, ahead, ribSize, Finish::Plastic);
  AddBlock(engineHeight, .02f, {.42f, scoopHeight, .30f}, isTower ? Finish::Chrome : Finish::Paint);
  AddBlock(engineHeight + .02f, .165f, {.36f, isTower ? .09f : .05f, .02f}, Finish::Gap);  // the scoop's mouth
}

void AddBonnetDome(CarShell& shell, float z) { BonnetDome(shell, z).Build(); }

}  // namespace content
