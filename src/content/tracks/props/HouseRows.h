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
  bool AddHouse(int side, float z, float length);
  void AddShopFronts(int side, float z, float houseLength, uint32_t color);
  void AddAwnings(int side, float z, float houseLength);
  void AddNeonSign(int side, float z, int letters, uint32_t light);
  void CloseSideStreet(int side, float z);
};

}  // namespace content
