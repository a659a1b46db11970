#pragma once
#include "engine/core/Routine.h"

// Updates the profile when the home screen opens.
struct HomeScreenUserUpdater {
  // Requests from the server what may have changed since the player was last here, and waits until all answers have arrived.
  // Failures are reported by the owners of the data.
  static engine::Routine UpdateUserData();
};
