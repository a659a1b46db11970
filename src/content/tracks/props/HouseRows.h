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
  struct BackHouse {  // shows over low houses and in side streets
    float side;
    float z;  // position of the house's middle along the road
    float length;
  };
  void AddFrontRow(float side, std::vector<BackHouse>& backRow);  // notes where the back row shows
  void AddBackRow(const std::vector<BackHouse>& houses);
  void CloseSideStreet(float side, float z);

  bool AddHouse(float side, float z, float length);
  void AddShopFronts(float side, float z, float houseLength, uint32_t color);
  enum class ShopThing { Hedge, Parasols, Sign, FruitCrates, Nothing };
  void AddShopThing(ShopThing thing, float side, float edge, uint32_t cloth, Dice& ownDice);
  void AddAwnings(float side, float z, float houseLength);
  void AddNeonSign(float side, float z, int letters, uint32_t light, uint32_t choice);  // choice: selects the word
};

}  // namespace content
