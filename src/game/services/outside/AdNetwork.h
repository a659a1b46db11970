#pragma once
#include <memory>
#include <string>

// The network that plays adverts in the game. This platform has none: a card stands in for each advert, says so, and stays for
// as long as an advert would. Whatever it tells comes after the call that asked for it, on the main thread.
class AdNetwork {
 public:
  enum class Kind { RewardedVideo, Interstitial };
  static constexpr int NoConnection = 520;  // an error

  // What is told of an advert, in this order
  struct Listener {
    virtual void AtAdOpened(Kind kind) = 0;
    virtual void AtAdStarted() = 0;
    virtual void AtAdRewarded(int amount) = 0;          // a rewarded video was watched to its end
    virtual void AtAdClosed(Kind kind) = 0;             // always, once it was opened
    virtual void AtAdFailed(Kind kind, int error) = 0;  // it couldn't be shown, and nothing else is told of it
   protected:
    ~Listener() = default;
  };

  virtual ~AdNetwork() = default;
  virtual void Start(const std::string& appKey, bool hasConsent, Listener& listener) = 0;  // before it there are no adverts
  virtual void SetUserAge(int years) = 0;
  virtual void SetConsent(bool has) = 0;  // to adverts chosen by what is known of the player
  virtual void LoadInterstitial() = 0;
  virtual bool IsReady(Kind kind) const = 0;
  virtual void Show(Kind kind, const std::string& placement) = 0;
  virtual void Pause(bool isPaused) = 0;  // while paused it loads nothing ahead

  static AdNetwork& Instance();
  static void Use(std::shared_ptr<AdNetwork> other);  // until the game begins anew
};
