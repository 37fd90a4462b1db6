/*
 * Writes an asset as its class name followed by number, path and content; when reading, the name
 * picks the form that makes the object to read into. The table of forms is shared by the whole
 * process and has to be set before any asset is serialized.
 */
#include "lockstep/state/AssetForms.h"

#include <algorithm>
#include <stdexcept>

#include "lockstep/state/WireForms.h"

static std::vector<AssetForm>& forms() {
  static std::vector<AssetForm> all;
  return all;
}

void setAssetForms(std::vector<AssetForm> all) { forms() = std::move(all); }

const AssetForm& formOf(const Asset& asset) {
  // typeid looks at the object's actual class, so a derived class needs its own form: that of its
  // base doesn't match.
  for (const AssetForm& form : forms())
    if (form.type == typeid(asset)) return form;
  throw std::runtime_error("The asset " + asset.path + " has a class without a form.");
}

void serialize(std::shared_ptr<Asset>& asset, FrameSerializer& s) {
  std::string name = s.reading() ? "" : formOf(*asset).name;
  serialize(name, s);
  auto form = std::find_if(forms().begin(), forms().end(), [&](const AssetForm& form) { return form.name == name; });
  if (form == forms().end()) return s.fail("an asset of an unknown class");
  if (s.reading()) asset = form->make();
  AssetRef id = asset->Id;
  std::string path = asset->path;
  serialize(id, s);
  serialize(path, s);
  form->serialize(*asset, s);
  asset->Id = id;  // reading may have replaced the whole asset
  asset->path = path;
}
