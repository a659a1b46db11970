#pragma once
#include <memory>
#include <string>

// The network that supplies adverts. This platform has none: a card takes the place of each advert, says so, and closes after a few
// seconds. The listener is called on the main thread, but never from within a call such as Show.
class AdNetwork {
 public:
  enum class Kind { RewardedVideo, Interstitial };
  static constexpr int NoConnection = 520;  // error code

  // Receives the events of an advert, in the order of these functions. If an advert can't be shown, only AtAdFailed is called.
  struct Listener {
    virtual void AtAdOpened(Kind kind) = 0;
    virtual void AtAdStarted() = 0;
    virtual void AtAdRewarded(int amount) = 0;  // only for a rewarded video that was watched to its end
    virtual void AtAdClosed(Kind kind) = 0;     // called after each AtAdOpened
    virtual void AtAdFailed(Kind kind, int error) = 0;

   protected:
    ~Listener() = default;
  };

  virtual ~AdNetwork() = default;
  virtual void Start(const std::string& appKey, bool hasConsent, Listener& listener) = 0;  // no adverts before this call
  virtual void SetUserAge(int years) = 0;
  virtual void SetConsent(bool hasConsent) = 0;  // whether the player accepts personalised adverts
  virtual void LoadInterstitial() = 0;
  virtual bool IsReady(Kind kind) const = 0;
  // placement: the place in the game from which the advert is shown, for the network's statistics
  virtual void Show(Kind kind, const std::string& placement) = 0;
  virtual void Pause(bool isPaused) = 0;  // no preloading while paused

  static AdNetwork& Instance();
  static void SetInstance(std::shared_ptr<AdNetwork> instance);  // replaces the instance until the game restarts
};
