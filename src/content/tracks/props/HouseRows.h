#pragma once
#include <cstdint>
#include "content/tracks/props/CommonProps.h"

namespace content {

// The houses along a street, with their shops and neon signs. side: -1 left, 1 right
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
  void AddFrontRow(float side, std::vector<BackHouse>& backRow);  // adds to backRow where it is visible
  void AddBackRow(const std::vector<BackHouse>& houses);
  void CloseSideStreet(float side, float z);  // with barriers

  bool AddHouse(float side, float z, float length);  // returns whether the back row is visible over it
  void AddShopFronts(float side, float z, float houseLength, uint32_t color);
  enum class ShopThing { Hedge, Parasols, Sign, FruitCrates, Nothing };
  // edge: where the shop begins, relative to the origin; cloth: colour; ownDice: keeps the other houses as they are
  void AddShopThing(ShopThing thing, float side, float edge, uint32_t cloth, Dice& ownDice);
  void AddAwnings(float side, float z, float houseLength);
  // light: colour; choice: selects the word
  void AddNeonSign(float side, float z, int letterCount, uint32_t light, uint32_t choice);
};

}  // namespace content
