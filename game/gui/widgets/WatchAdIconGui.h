#pragma once
#include "framework/gui/WindowKit.h"
#include "game/progression/AdsManager.h"

namespace QV::Gui {

// The sign on things that an advertisement pays for. Players who have paid to skip advertisements get such things at
// once, and see another sign. To add it, write in a .template file: `Film 46x46 Image + WatchAdIconGui`
class WatchAdIconGui : public GUIElement {
 public:
  NEEDS(m_AdsManager)
  void Initialize() override { get<Image>()->setSprite(icon(m_AdsManager.get())); }
  void ConnectEvents() override { refreshOn<Events::AdRewardedStateChanged, Events::SkipAdsReceived>(); }
  static std::string sign(const Meta::AdsManager* ads) { return "<icon=" + icon(ads) + "> "; }  // in a text
  static bool isFree(const Meta::AdsManager* ads) { return ads && ads->skipRewardedAd(); }
  static std::string word(const Meta::AdsManager* ads) { return isFree(ads) ? "ID_Free" : "ID_Watch"; }

 private:
  static std::string icon(const Meta::AdsManager* ads) { return isFree(ads) ? "fast-forward" : "video"; }
  OptionalRef<Meta::AdsManager> m_AdsManager;
};

}  // namespace QV::Gui
