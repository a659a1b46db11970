#pragma once
#include <cstdint>
#include <string_view>
#include <vector>
#include "content/tracks/props/CommonProps.h"

namespace content {

// The houses along a street, with their shops and neon signs.
class HouseRows : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  // A house of the back row, which is visible over low houses and in side streets.
  struct BackHouse {
    float side;
    float z;  // position of the house's middle along the road
    float length;
  };
  void AddFrontRow(float side, std::vector<BackHouse>& backRow);  // also lists the houses that are visible behind this row
  void AddBackRow(const std::vector<BackHouse>& houses);
  void CloseSideStreet(float side, float z);  // puts barriers across a side street. z: where the street begins

  // The face of a house on the street.
  struct Front {
    float side;    // of the road: -1 left, 1 right
    float z;       // where the house begins
    float length;  // m
  };
  // Adds a house and what belongs to its ground floor. Returns whether it is so low that the back row is visible over it.
  bool AddHouse(const Front& front);
  float DrawHeight();  // returns a random height in m

  // Ground floors, in HouseRowsShops.cpp
  void SetOriginAt(const Front& front);  // moves the origin to the foot of the front, in its middle
  void AddShopFronts(const Front& front, uint32_t color);
  void AddShopDecoration(float side, float leftEdge, Dice& shopDice);
  void AddAwnings(const Front& front);
  void AddAwning(float side, float left, uint32_t cloth);
  void AddNeonSign(float side, float z, std::string_view word, uint32_t color);
};

}  // namespace content
