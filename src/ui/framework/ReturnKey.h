#pragma once

// The key Return is a finger on the one yellow button in reach. Where there is none, it is one on what takes a touch anywhere,
// as conversations do to go on.
struct ReturnKey {
  static void Update();  // once a frame
};
