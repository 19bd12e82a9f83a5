#include "base/classData.h"

#include "base/client.h"
#include "base/clsObject.h"

Classes& classes() { return Client::Current().Get<Classes>(); }

void clsObject::FindData() const { m_Data = &classes().Of(GetClass()); }

ClassData& Classes::Of(const ClassInfo& info) {
  if (info.Number() >= m_Data.size()) m_Data.resize(info.Number() + 1);
  if (!m_Data[info.Number()]) {
    ClassData* parent = info.Parent() ? &Of(*info.Parent()) : nullptr;
    m_Data[info.Number()] = std::make_unique<ClassData>(info, parent);
  }
  return *m_Data[info.Number()];
}

ClassData::ClassData(const ClassInfo& info, ClassData* parent) : m_Info(info), m_Parent(parent) {
  if (parent) {
    m_Vars = parent->m_Vars;
    m_FileSlots = parent->m_FileSlots;
    File = parent->File;
    ConstInfo = parent->ConstInfo;
    AttributeCounter = parent->AttributeCounter;
    Name2Atr = parent->Name2Atr;
    RelationAttr = parent->RelationAttr;
    CounterKinds = parent->CounterKinds;
    Relations = parent->Relations;
  }
  for (const VarInfo& var : info.Vars()) {
    m_Vars[var.name] = {
        .name = var.name, .store = var.store, .slot = var.slot, .isNumber = var.isNumber};
  }
  for (const GetterInfo& getter : info.Getters()) {
    ClassVar& var = m_Vars[getter.name];
    var.name = getter.name;
    var.get = getter.get;
  }
  for (const SetterInfo& setter : info.Setters()) {
    ClassVar& var = m_Vars[setter.name];
    var.name = setter.name;
    var.set = setter.set;
  }
  for (Name event : info.Events()) RegisterEvent(event);
  const std::vector<AttributeFile>& files = info.AttributeFiles();
  for (const AttributeFile& file : files) {
    InitBySettingFile(file.path, file.keyName, &file != &files.front());
  }
}

ClassData::~ClassData() = default;

const std::shared_ptr<ClassData::EventSet>* ClassData::Applying() const {
  for (const ClassData* data = this; data; data = data->m_Parent) {
    if (data->m_Events) return &data->m_Events;
  }
  return nullptr;
}

bool ClassData::IsEvent(Name name) const {
  const auto* events = Applying();
  return events && (*events)->Has(name);
}

// A new set knows what the classes below declare, whether or not the client has met them yet.
std::shared_ptr<ClassData::EventSet> ClassData::MakeEvents() const {
  auto events = std::make_shared<EventSet>();
  for (const ClassInfo* info : ClassInfo::All()) {
    if (!info->IsSub(m_Info.GetName())) continue;
    for (Name event : info->Events()) (*events)[event] = true;
  }
  return events;
}

void ClassData::RegisterEvent(Name name) {
  if (!m_Events) {
    const auto* events = Applying();
    m_Events = events ? *events : MakeEvents();
  }
  (*m_Events)[name] = true;
}
