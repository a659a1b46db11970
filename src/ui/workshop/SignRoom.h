#pragma once
#include <vector>
#include "engine/interface/Geometry.h"

// The sign of a part of the car, beside its part in one of three rows: below the car, above it, or above those.
struct PartSign {
  enum class Row { Hanging, Standing, Highest };
  size_t node = 0;  // whose it is
  Row row = Row::Hanging;
  float order = 0;            // in its row, from the left
  float share = 1;            // of its place that it takes by now: the others make room before it fades in
  engine::Vector2 part{0};    // where its handle begins
  engine::Vector2 middle{0};  // where it stands
};

// Finds places for the signs of a car, near their parts, clear of one another and of the buttons. However the car is turned, they
// only glide. Units, from the lower left of the screen.
struct SignRoom {
  static constexpr float gap = 12;  // between signs
  engine::Vector2 size;             // of a sign
  float handle = 75;                // its length where there is room
  engine::Box below, above;         // for those below the car, and above it
  engine::Box buttons;              // in the room below
  void Arrange(std::vector<PartSign>& signs) const;

 private:
  using Signs = std::vector<PartSign*>;
  void SetSideBySide(Signs& row, const engine::Box& room) const;
  float LowestAt(float x) const;
};
