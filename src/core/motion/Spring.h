#pragma once

// Swings back to 0 after each push.
struct Spring {
  float at = 0, speed = 0;  // a second
  // pull: how fast it swings, in a second; calms: from 1 on it comes back without swinging past 0
  void Swing(float pull, float calms, float delta) {
    speed -= (at * pull + speed * 2 * calms) * pull * delta;
    at += speed * delta;
  }
};
