#pragma once
// Small bars over somebody, one for each effect that hurts or helps him for a while: each runs out with its effect.

#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "game/match/hub/Moment.h"
#include "game/match/view/HudElementAligner.h"

namespace QV::Game {

class GamePool;
class GameResourceManager;

class EffectProgressBar : public Graphic::HudCameraElement {
 public:
  void SetValues(float part, std::string_view text, engine::Color color);
  FIELDS(m_Fill, m_Title)

 private:
  engine::Ref<engine::Image> m_Fill;
  engine::Ref<engine::Label> m_Title;
};

class EffectBarsController {
 public:
  struct Effect {
    float part;      // how much of its time is left, from 0 to 1
    std::string id;  // id of its text
    engine::Color color;
  };
  static std::vector<Effect> effectsOf(const Moment& moment, EntityRef entity, bool isFriendly);

  void Process(const std::vector<Effect>& effects, engine::Object& anchor, Graphic::HudElementAligner& aligner,
               GamePool& pool, const GameResourceManager& resources);
  void Cleenup(Graphic::HudElementAligner& aligner);

 private:
  std::vector<engine::Ref<EffectProgressBar>> m_Bars;  // the lowest first
};

}  // namespace QV::Game
