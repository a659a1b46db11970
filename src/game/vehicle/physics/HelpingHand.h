#pragma once

namespace KovraEngine {

// Who turns the player's car besides its driver. While a film shows another car, this has the wheel. After a takedown it leads whoever
// drives along the road for a moment; and whoever steers away from an edge of the road that they would soon be at, for some speed.
class HelpingHand {
 public:
  void Feel(bool isFilm, bool isBlow, float speed, float step);  // isBlow: a takedown is shown
  // steer: -1 left to 1 right; m to the edges, from where it will soon be; m/s² across, to go as the road does
  void FeelEdges(float steer, float roomLeft, float roomRight, float tight);

  bool HasWheel() const { return _speedInFilm > 0; }
  float Speed() const { return _speedInFilm; }  // m/s at least, while it has the wheel
  float Leads() const;                          // 0 to 1
  float SpeedKept(float led, float step);       // share, of this step; led: rad/s
  float HoldsOnRoad() const;                    // 0 to 1: how hard the tyres work to keep it off an edge
  void LetGo() { *this = {}; }

 private:
  float _speedInFilm = 0;   // 0: the player has the wheel
  float _ledAfterBlow = 0;  // s left
  float _offEdge = 0;       // 0 to 1: how much it leads for an edge
  float _holds = 0;         // rad/s of that
};

}  // namespace KovraEngine
