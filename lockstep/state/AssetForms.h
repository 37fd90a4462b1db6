#pragma once
// How assets are written and read. Replays contain all assets that their match read, snapshots only those that the
// match's rules have made. A game registers its asset classes once per process.

#include <functional>

#include "lockstep/state/Assets.h"

class FrameSerializer;

struct AssetForm {
  const char* name;  // of the class
  const std::type_info& type;
  std::function<std::unique_ptr<Asset>()> make;
  void (*serialize)(Asset& asset, FrameSerializer& s);
};

void setAssetForms(std::vector<AssetForm> forms);
const AssetForm& formOf(const Asset& asset);  // throws when its class has none

// Class, number and path of an asset, and what it holds.
void serialize(std::shared_ptr<Asset>& asset, FrameSerializer& s);
