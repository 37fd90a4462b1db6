#pragma once
// How assets are written and read. A replay holds all assets that its match reads, a snapshot only those that the rules
// have added during the match. A game registers its asset classes once per process.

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
