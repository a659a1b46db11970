#pragma once
#include <random>
#include <string>

// What a player who knows the game a little wants to do until the next race, and which elements lead there.
class Preferences {
 public:
  void ChooseActivity(std::mt19937& random);
  // Returns how much the player likes to press an element: 1 is average, 20 means before all others, 0 never. For
  // NewPlayer::preference.
  float InterestIn(const std::string& element) const;

 private:
  // "Missions", "Versus", "Events" or "Garage". The names of elements that lead there contain this word.
  std::string activity;
};
