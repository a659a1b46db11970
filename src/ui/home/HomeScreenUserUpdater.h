#pragma once
#include "engine/core/Routine.h"

// Updates the profile when the home screen opens.
struct HomeScreenUserUpdater {
  // Requests from the server what may have changed since the player was last here, and waits for the answers that the home screen
  // needs, such as cars and missions. The owners of the data report failures.
  static engine::Routine UpdateUserData();
};
