#pragma once
#include <string>
#include <vector>
#include "content/cars/CarMeasures.h"
#include "content/cars/SheetMetal.h"

namespace content {

// The right half of a car's body: its measures, and the sheet from which it is made. To make a car, call Build, add the details of
// CarDetails.h, mirror the sheet, and call Assemble.
class CarShell : public CarMeasures {
 public:
  CarShell(const CarShape& originalShape, const PartStyles& styles);  // CarMeasures::shape includes the styles' parts

  void Build();  // adds the painted skin from sill to bonnet, the underside, and the holes for the wheels
  SheetMetal sheet;

  // Adds the place of a light, a flame or a hinge (see Marker): one on the car's centre line, or a pair, of which `position` is the
  // right one.
  void AddMarker(const std::string& name, CarPart part, Vector3 position);
  void AddLampMarkers();  // finds the lamps by the lit faces in the sheet; has to be called before the sheet is mirrored

  Car Assemble() const;  // returns the whole car, with its wheels and markers

 private:
  // ---- the painted skin, in ShellSkin.cpp
  void BuildSkin();
  // whether the shoulder is a sharp edge; on round cars, the light runs softly over it
  bool HasFold() const { return shape.side != SideLine::Round; }
  bool HasFace(size_t column, int row) const;  // false in the deck's gaps: below the cabin, and at the car's ends
  uint8_t SmoothingGroupOf(size_t column, int row) const;
  bool IsUnderCabin(Vector3 position) const;
  void BuildDeckEnd(Face end);  // closes the bonnet at the nose, or the boot at the tail
  // Fills the gap between the upper edge of nose or tail and the deck.
  void Stitch(const std::vector<Vector3>& edge, const std::vector<Vector3>& deckRow, Face end);
  void SmoothDeck();

  // ---- the floor and the wheel arches, in ShellFloor.cpp
  void BuildFloor();
  struct Arch;
  void CutArch(const Axle& axle);
  void RaiseArchEdge(const Arch& arch);
  void CutWheelHouse(const Arch& arch);
  void AddInnerWall(const Arch& arch);
  void BuildUnderside();

  std::vector<Marker> markers;
};

// Outlines for Tool (SheetMetal.h).
std::vector<Vector2> Circle(Vector2 center, float radius, int sides);
std::vector<Vector2> Rectangle(Vector2 low, Vector2 high);  // from two opposite corners

}  // namespace content
