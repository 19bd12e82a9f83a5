#pragma once

#include <memory>
#include <unordered_map>

#include "base/client.h"
#include "link/vm.h"
#include "record/worldData.h"

// Records by key, and their owner. One that is dropped may still be in use: it goes with the frame.
template <class Record>
class Records {
 public:
  Ref<Record> Find(const Value& key) const {
    const auto found = m_Records.find(key);
    return found == m_Records.end() ? nullptr : found->second.get();
  }
  Record& FindOrMake(const Value& key) {
    const Ref<Record> found = Find(key);
    return found ? *found : Store(key, std::make_unique<Record>());
  }
  Record& Apply(const Value& Info) {  // to the record of its Uid, or a new one
    Record& record = FindOrMake(Info["Uid"_n]);
    record.UpdateInfo(Info);
    return record;
  }
  Record& Store(const Value& key, std::unique_ptr<Record> record) {
    m_Records[key].swap(record);
    if (record) Client::Current().Bury(std::move(record));
    return *m_Records[key];
  }

  bool Destroy(const Value& key) {
    auto taken = m_Records.extract(key);
    if (taken) ::Destroy(taken.mapped());
    return !taken.empty();
  }
  void Clear(const Value& kept = {}) {  // without OnDestroy
    auto stays = kept ? m_Records.extract(kept) : typename decltype(m_Records)::node_type();
    for (auto& [key, record] : m_Records) Client::Current().Bury(std::move(record));
    m_Records.clear();
    m_Records.insert(std::move(stays));
  }

  std::size_t Count() const { return m_Records.size(); }
  auto begin() const { return m_Records.begin(); }
  auto end() const { return m_Records.end(); }

 private:
  std::unordered_map<Value, std::unique_ptr<Record>> m_Records;
};

struct clsManager : clsCoreObj, Module {};

// The manager of one kind of world object. It raises its add event with the record whenever the
// object may appear, and its delete event with the uid. Records outlast scenes.
template <class Record, class Base = clsManager>
class RecordMgr : public Base {
 protected:
  struct Kind {
    Name addEvent;
    Name delEvent;
    Name request = {};  // for the full record
  };
  explicit RecordMgr(const Kind& kind) : m_Kind(kind) {}

  Record& Note(const Announce& announce) {
    Record& record = m_Records.FindOrMake(announce.Uid);
    record.SetUid(announce.Uid);
    record.SetX(announce.X);
    record.SetY(announce.Y);
    record.SetShapeVer(announce.ShapeVer);
    return record;
  }
  void ShowOrFetch(Record& record, const Announce& announce) {
    record.IsCurrent(announce.DataVer) ? Show(record) : Fetch(announce.Uid);
  }
  void Fetch(const Value& Uid) const { vm::RPC(m_Kind.request, {Uid}); }
  virtual void Show(Record& record) { this->DispatchEvent(m_Kind.addEvent, {&record}); }

  // The full record has arrived.
  void Update(const Value& Info) {
    const Ref<Record> record = m_Records.Find(Info["Uid"_n]);
    if (!record) return;
    record->UpdateInfo(Info);
    if (m_Records.Find(Info["Uid"_n]) == record) Show(*record);  // a subscriber may have deleted it
  }
  void Delete(Value Uid) {  // by value: it may be the record's own
    if (m_Records.Destroy(Uid)) this->DispatchEvent(m_Kind.delEvent, {Uid});
  }

  Records<Record> m_Records;

 private:
  const Kind m_Kind;
};
