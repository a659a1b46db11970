#pragma once
#include <malloc.h>

// What the program holds in memory now.
inline double MegabytesInUse() {
  const auto all = mallinfo2();
  return double(all.uordblks + all.hblkhd) / 1e6;
}
