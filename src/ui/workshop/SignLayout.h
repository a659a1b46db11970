#pragma once
#include <vector>
#include "engine/core/Geometry.h"

// The sign of a part of the car. It is near that part, in one of three rows.
struct PartSign {
  enum class Row {
    Hanging,   // below the car
    Standing,  // above the car
    Highest,   // above the standing signs
  };
  size_t node = 0;  // index of its CarPartNode, for the caller
  Row row = Row::Hanging;
  float order = 0;  // sorts the row from left to right
  // How much of its width the sign takes up in its row. Grows to 1 before the sign fades in, so that the others make room
  // gradually. Has to be above 0.
  float spaceFraction = 1;
  engine::Vector2 partPosition{0};  // where its handle starts
  engine::Vector2 center{0};        // set by SignLayout::Arrange
};

// Finds positions for the signs of a car, near their parts, without overlaps among them or with the buttons. While the car is
// turned, they move without jumps. Positions are in units, from the lower left of the screen.
struct SignLayout {
  engine::Vector2 signSize;
  float handleLength = 75;  // units from the part to the edge of its sign, if there is enough space
  engine::Box below;        // area for the signs below the car
  engine::Box above;        // area for the signs above the car
  engine::Box buttons;      // within the area below

  void Arrange(std::vector<PartSign>& signs) const;

 private:
  using SignRow = std::vector<PartSign*>;
  static constexpr float gap = 12;  // units between signs
  float RowHeight() const { return signSize.y + gap; }
  float HandleOffset() const { return handleLength + signSize.y / 2; }  // from the part to the sign's centre

  void PlaceSideBySide(SignRow& row, const engine::Box& area) const;  // sets x, and sorts the row

  // ---- set y
  void PlaceHanging(const SignRow& row) const;
  void PlaceStanding(const SignRow& row) const;
  void PlaceHighest(const SignRow& row, const SignRow& standing) const;
  float MinYAt(float x) const;  // lowest position for the lower edge of a sign that is centred at x
};
