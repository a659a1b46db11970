#pragma once

// A damped spring that returns to 0 after each push.
struct Spring {
  float value = 0, speed = 0;  // speed: change per second
  // frequency: angular, in 1/s; damping: damping ratio, which prevents overshooting from 1 on
  void Update(float frequency, float damping, float delta) {
    speed -= (value * frequency + speed * 2 * damping) * frequency * delta;
    value += speed * delta;
  }
};
