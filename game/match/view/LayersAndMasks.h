#pragma once
// Which layer of the match's scene is for what.

#include <cstdint>

namespace QV::Game::LayersAndMasks {

enum Layer : int {
  Default = 0,
  PlayerLayer = 10,
  EnemyLayer = 11,
  BonusLayer = 12,
  DestroyableActive = 13,
  DestroyableWeapons = 14,
  DestroyablePassive = 15,
  Map = 18,
  Shield = 19,
  HideInCinematicCam = 25,
  Hud = 26,
  HideInKillCam = 27,
  ModelRenderingLayer = 28,
  MapAndMinimap = 30,
  OnlyMinimap = 31,
};

inline constexpr uint32_t PickMask = 1u << Map | 1u << MapAndMinimap;  // the part of the map that a tap can hit
inline constexpr uint32_t HideInCinematicMask = 1u << HideInCinematicCam;
inline constexpr uint32_t HideInKillCamMask = 1u << HideInCinematicCam | 1u << HideInKillCam;

}  // namespace QV::Game::LayersAndMasks
