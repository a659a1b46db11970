#pragma once

// How far a boost widens the chase camera's field of view. The widening is the sum of two angles; the smaller one is called Mini.
class BoostWidening {
 public:
  // Call Start and End when a boost starts or ends, and Update in each frame.
  void Start(float fullness);  // share of the longest boost, 0 to 1; a short boost widens the view less
  void End(bool wasMaximum);   // the view stays wide for a moment after a maximum boost
  void Update(bool isBoosting);

  float Degrees() const { return _boostFOVEased + _boostFOVEasedMini; }
  float Intensity() const;  // 0 to 1, for the effects of the boost; half a boost already has almost the full intensity

  // ---- not used by the game yet
  // Replaces Update, for changes at constant rates instead of a fixed duration; Mini widens sooner. delta: s; negligible: degrees
  // below which the widening ends
  void UpdateAtConstantRates(bool isBoosting, float delta, float negligible);

 private:
  void BeginChange();

  // ---- both angles, in degrees
  float _boostFOVEased = 0;
  float _boostFOVEasedMini = 0;
  // Values when the last boost began or ended.
  float _boostFOVEasedOUT = 0;
  float _boostFOVEasedMiniOUT = 0;
  // Values at the end of the widening.
  float boostTargetFov = 34.8f;
  float boostTargetMiniFov = 34.8f;

  // ---- times in s
  float boostFOVEaseInTime = 0;                 // time left until the view is fully widened
  float boostFOVEaseInTimeCurrentTotal = .24f;  // duration of the whole widening
  float boostFOVEaseOutTime = 0;                // time left until the view is as narrow as before the boost
};
