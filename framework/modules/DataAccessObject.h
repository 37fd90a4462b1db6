#pragma once
// Data of the player that comes as raw records, from the server or the device, and tells its observers of each load:
//
//   class Trophies : public DataAccessObject<Trophies, TrophiesRaw> {
//     void OnLoaded() override { ... m_RawData ... }
//   };

#include "framework/modules/PersistenceModule.h"

namespace Corvane::Core {

// Refers to a record of any class, or to none. It doesn't own the record.
class AnyRecord {
 public:
  AnyRecord() = default;
  template <class T> AnyRecord(const T& record) : m_Record(&record), m_Type(&typeid(T)) {}
  explicit operator bool() const { return m_Record; }
  template <class T> const T* as() const {
    return m_Type && *m_Type == typeid(T) ? static_cast<const T*>(m_Record) : nullptr;
  }
  const std::type_info& type() const { return *m_Type; }

 private:
  const void* m_Record = nullptr;
  const std::type_info* m_Type = nullptr;
};

class IDataAccessObject {
 public:
  virtual ~IDataAccessObject() = default;
  virtual void Save(ISerializationProvider& provider) = 0;
  virtual void LoadObject(const AnyRecord& data) = 0;  // throws std::invalid_argument for another class of record
  // True: LoadObject is also called if a download lacks this data.
  virtual bool shouldLoadNull() const { return false; }
  engine::Handle life() const { return engine::Handle(&m_Life); }  // tells whether this object still exists

 private:
  struct Life : engine::Referable {
  } m_Life;  // a member and no base class, as many of these objects are components, which have that base already
};

void reportNull(const std::type_info& object);
[[noreturn]] void throwWrongRecord(const std::type_info& given, const std::type_info& wanted);
void guardLoad(const std::type_info& object, const std::function<void()>& call);

template <class Model, class Raw> class DataAccessObject : public IDataAccessObject {
 public:
  void Save(ISerializationProvider& provider) override { provider.Save(m_RawData); }
  void Load(Raw data) {
    m_RawData = std::move(data);
    loaded();
  }
  void LoadObject(const AnyRecord& data) override {
    if (data && !data.as<Raw>()) throwWrongRecord(data.type(), typeid(Raw));
    if (!data) reportNull(typeid(Model));
    Load(data ? *data.as<Raw>() : Raw{});
  }
  Disposable Subscribe(const engine::Referable* owner, std::function<void(Model&)> observer,
                       std::source_location place = std::source_location::current()) {
    return m_EventsSubject.Subscribe(owner, std::move(observer), place);
  }

 protected:
  virtual void OnLoaded() {}
  Raw m_RawData{};

 private:
  void loaded() {
    guardLoad(typeid(Model), [this] {
      OnLoaded();
      m_EventsSubject.OnNext(static_cast<Model&>(*this));
    });
  }
  Subject<Model> m_EventsSubject;
};

}  // namespace Corvane::Core
