#pragma once
#include <cstdint>
#include "content/tracks/props/CommonProps.h"

namespace content {

// The houses along a street, with their shops and neon signs. side: -1 left, 1 right. z: where a house or side street begins, or
// where a sign hangs
class HouseRows : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  struct BackHouse {  // a house of the back row, which is visible over low houses and in side streets
    float side;
    float z;  // position of the house's middle along the road
    float length;
  };
  void AddFrontRow(float side, std::vector<BackHouse>& backRow);  // also lists the houses that are visible behind this row
  void AddBackRow(const std::vector<BackHouse>& houses);
  void CloseSideStreet(float side, float z);  // puts barriers across it

  bool AddHouse(float side, float z, float length);  // returns whether the back row is visible over it
  void AddShopFronts(float side, float z, float houseLength, uint32_t color);
  void AddShopThing(float side, float edge, Dice& ownDice);
  void AddAwnings(float side, float z, float houseLength);
  // light: colour; choice: selects the word
  void AddNeonSign(float side, float z, int letterCount, uint32_t light, uint32_t choice);
};

}  // namespace content
