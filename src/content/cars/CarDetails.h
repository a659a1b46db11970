#pragma once
#include <vector>
#include "content/cars/CarShell.h"

namespace content {

// Everything that is cut into a car's shell or set on it, in the order of assembly.
void AddGrille(CarShell& shell);                // Grille.cpp: openings in the nose
void AddHeadlamps(CarShell& shell);             // Headlamps.cpp
void AddFrontDetails(CarShell& shell);          // FrontDetails.cpp: fog lamps, rally lamps, the bumper as a part
void AddTailDetails(CarShell& shell);           // TailDetails.cpp: tail lamps, diffuser
void PressPlate(CarShell& shell);               // LicencePlate.cpp; AddTailDetails calls it
void AddSideDetails(CarShell& shell);           // SideDetails.cpp: doors, trim, air intakes
void AddBonnet(CarShell& shell);                // Bonnet.cpp: bonnet, engine bay
void AddBonnetScoop(CarShell& shell, float z);  // BonnetScoop.cpp: air scoop or engine on the bonnet; AddBonnet calls it
void AddBoot(CarShell& shell);                  // Boot.cpp: seams of the boot, or a pickup's bed
void AddCabin(CarShell& shell);                 // Cabin.cpp: windows, pillars, roof
void AddRoofParts(CarShell& shell);             // RoofParts.cpp: air scoop, fin, buttresses
void AddGlassTrim(CarShell& shell);             // Cabin.cpp: louvres, wiper
void AddInterior(CarShell& shell);              // Interior.cpp
void AddMirrors(CarShell& shell);               // Mirrors.cpp
void AddCargo(CarShell& shell);                 // Cargo.cpp: the load of a truck
void AddCasemate(CarShell& shell);              // Casemate.cpp: the armoured body of a truck
void AddSkirts(CarShell& shell);                // Skirts.cpp: lip below the nose, side skirts
void AddSillTrim(CarShell& shell);              // SillTrim.cpp: trim above the side skirts
void AddBumpers(CarShell& shell);               // Bumpers.cpp: bumper bars of old cars
void AddWing(CarShell& shell);                  // Wings.cpp
void AddExhausts(CarShell& shell);              // Exhausts.cpp
void WriteOnPlate(CarShell& shell);             // LicencePlate.cpp; after the shell was mirrored, which would reverse the text

// Base of the classes that add details.
class CarDetails {
 public:
  explicit CarDetails(CarShell& shell) : shell(shell), shape(shell.shape), sheet(shell.sheet) {}

 protected:
  CarShell& shell;
  const CarShape& shape;
  SheetMetal& sheet;
};

// Base for the details of the nose or the tail. Points on such a face are (x, y): x is 0 in the car's middle and 1 at the flank, y
// is 0 at the lower edge and 1 at the upper one. All other lengths are in metres.
class FaceDetails : public CarDetails {
 public:
  FaceDetails(CarShell& shell, Face face) : CarDetails(shell), face(face) {}

 protected:
  Vector2 PointOnFace(float x, float y) const { return shell.PointOnFace(face, x, y); }
  // Presses a shape into the face. depth: negative raises the shape; wallFinish: of the edge between the shape and the face
  void Press(const std::vector<Vector2>& polygon, Finish finish, float depth, Finish wallFinish = Finish::Gap);
  void PressRound(Vector2 center, float radius, Finish finish, float depth, Finish wallFinish = Finish::Gap);
  // Assigns the part to everything within an outline. sideView: points (z, y) in metres
  void AssignPart(CarPart part, const std::vector<Vector2>& sideView);

 private:
  Tool MakePressTool(Finish finish, float depth, Finish wallFinish) const;
  float FollowFlank(Vector2 point, float widthFraction) const;  // x of a point near the face's edge

  const Face face;
};

}  // namespace content
