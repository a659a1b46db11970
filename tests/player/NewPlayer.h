#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>
#include "tests/World.h"
#include "tests/player/PressHistory.h"
#include "tests/player/ScreenContents.h"

// Simulates a player who has never seen the game. The player looks at the screen and presses what seems to lead on, without knowing
// any element: first what a finger points at, then what is highlighted, then what is large. Each press makes an element less
// interesting. In races the computer drives, until the race waits for input.
//   NewPlayer.cpp           playing
//   NewPlayerAtRandom.cpp   pressing anything
class NewPlayer {
 public:
  NewPlayer(int width, int height, const char* language) : width(width), height(height), language(language) {}

  void Launch();  // starts the game with the stored data
  void Quit();

  // ---- playing
  bool PlayUntil(const std::function<bool()>& isDone);  // returns false if nothing leads on any more
  void HalveBoredom() { history.HalveBoredom(); }       // makes the player more willing to press the same elements again

  // ---- pressing at random
  void TapRandomly(double seconds, uint32_t seed);  // taps at random places, and presses the back key
  // Presses any element, also twice or too early. Presses the back key, turns the device and restarts the game at random. Returns
  // false if there is nothing left to press.
  bool PressRandomly(int presses, uint32_t seed);
  struct PressCount {
    int all = 0;
    int vain = 0;  // presses without a visible effect
  };
  const std::map<std::string, PressCount>& RandomPresses() const { return randomPresses; }  // by the element's name

  // ---- reports
  enum class Cash { Show, Omit };
  // Returns tutorials, cars, money and points in one line. It changes whenever the player has achieved something.
  static std::string DescribeProgress(Cash shownCash = Cash::Show);
  std::string DescribeScreen() const;  // what can be read and pressed there, and the last presses

  // ---- what a test can change
  std::function<void(double seconds)> runFrame = engine::RunFrame;
  bool isDrivenByTest = false;                               // runFrame drives in races, and not the computer
  std::function<void(const std::string& next)> beforePress;  // called by PlayUntil and TapRandomly
  // The factor by which an experienced player prefers an element: 1 is average. With it, the player also scrolls through lists.
  std::function<float(const std::string& element)> preference;

 private:
  // ---- looking
  void RunFor(double seconds) const;
  // Runs the game for about a second, and returns what can be pressed then. Returns nothing while a race needs no input.
  std::vector<Pressable> LookForPressables(double seconds);
  std::vector<Pressable> FindElements() const;
  float Interest(const Pressable& element) const;

  // Lets the computer drive while a race needs no input. Returns false if there may be something to press, in a race or a menu.
  // gameTime: the game time in s that has passed during the last look, since races slow down while they wait
  bool LetCarDrive(double gameTime) const;

  // ---- pressing
  void Press(const Pressable& element) const;
  void PressHastily(const Pressable& element, int times) const;
  void PressBack() const;
  void LeaveBoringPopup();
  void RotateDevice();
  void Restart();

  int width;   // pixels
  int height;  // pixels
  const char* const language;
  PressHistory history;             // since the start of PlayUntil or PressRandomly
  size_t looksWithoutElements = 0;  // how often in a row there was nothing to press
  std::map<std::string, PressCount> randomPresses;
};
