#pragma once

// A damped spring that returns to 0 after each push.
struct Spring {
  float at = 0, speed = 0;  // value, and its change per second
  // pull: angular frequency in 1/s; damping: damping ratio, which prevents overshooting from 1 on
  void Swing(float pull, float damping, float delta) {
    speed -= (at * pull + speed * 2 * damping) * pull * delta;
    at += speed * delta;
  }
};
