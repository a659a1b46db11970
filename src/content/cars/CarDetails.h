#pragma once
#include <vector>
#include "content/cars/CarShell.h"

namespace content {

// Everything that is cut into a car's shell or set on it, in the order of assembly. AddFrontDetails is in FrontDetails.cpp, and so
// on. Where a function is in another file, a comment names this file.
void AddFrontDetails(CarShell& shell);
void AddTailDetails(CarShell& shell);
void AddSideDetails(CarShell& shell);
void AddLids(CarShell& shell);
void AddCabin(CarShell& shell);
void AddInterior(CarShell& shell);
void AddMirrors(CarShell& shell);
void AddCargo(CarShell& shell);             // Fittings.cpp
void AddCasemate(CarShell& shell);          // WarRig.cpp
void AddSkirtsAndBumpers(CarShell& shell);  // Fittings.cpp
void AddWing(CarShell& shell);              // Wings.cpp
void AddExhausts(CarShell& shell);          // Fittings.cpp
void WriteOnPlate(CarShell& shell);         // TailDetails.cpp; after the shell was mirrored, which would reverse the text

// Base of the classes that add details.
class CarDetails {
 public:
  explicit CarDetails(CarShell& shell) : shell(shell), shape(shell.shape), sheet(shell.sheet) {}

 protected:
  CarShell& shell;
  const CarShape& shape;
  SheetMetal& sheet;
};

// Base for the details of the nose or the tail. On such a face, x is a fraction of the car's half width, y one of the face's
// height.
class FaceDetails : public CarDetails {
 public:
  FaceDetails(CarShell& shell, Face face) : CarDetails(shell), face(face) {}

 protected:
  Vector2 PointOnFace(float x, float y) const { return shell.PointOnFace(face, x, y); }
  // Presses a shape into the face. depth: m; negative raises the shape. wallFinish: of the edge between the shape and the face
  void Press(const std::vector<Vector2>& polygon, Finish finish, float depth, Finish wallFinish = Finish::Gap);
  void PressRound(Vector2 center, float radius, Finish finish, float depth, Finish wallFinish = Finish::Gap);  // radius: m
  // Assigns the part to everything within an outline. sideView: points (z, y) in m
  void AssignPart(CarPart part, const std::vector<Vector2>& sideView);

 private:
  Tool MakePressTool(Finish finish, float depth, Finish wallFinish) const;
  float FollowFlank(Vector2 point, float widthFraction) const;  // x of a point near the face's edge

  const Face face;
};

}  // namespace content
