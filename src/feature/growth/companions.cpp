#include <cmath>

#include "base/client.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "feature/activity/lottery.h"
#include "feature/growth/archive.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionChecks.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/companionWindow.h"
#include "feature/growth/fashionRows.h"
#include "feature/growth/fashions.h"
#include "feature/growth/figure.h"
#include "feature/growth/introductions.h"
#include "feature/growth/potential.h"
#include "feature/growth/stepView.h"
#include "feature/growth/strong.h"
#include "feature/item/compoundRow.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/weaponWindow.h"
#include "host/gui/buttons.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
#include "record/mercenaryMgr.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/scene/services.h"
#include "screen/view/popupMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/comp2DProgress.h"
#include "screen/widget/resMgr.h"

// What the player sees of his companions beside the fight: their window, and that one has joined
// him.
class Companions : public MercenaryService {
 public:
  Companions();

  int GetQualityNum(int MercenaryId) const override;
  bool IsAtTop(std::string_view way) const override { return IsWayAtTop(way); }
  bool HasData(const Value& MercenaryId) const override;
  std::vector<int> GetEffects(int MercenaryId) const override;
  bool LeaveToLottery(const Value& MercenaryId) override;
  Ref<clsComp2D> ShowMercenaryBirthView(const Value& MercenaryId) override;
  void ShowNewFashion(const Value& ItemId, const Value& MercenaryId, int OwnedCount,
                      const Value& BestId) override;
};

namespace {

// ---- Its level

// Why no book teaches it anything now, if it knows all.
std::string WhyItKnowsAll(const clsMercenaryData& companion) {
  if (!UserMgr().Hero()->KnowsAll(companion)) return "";
  return CompanionExpOf(companion.GetMLevel()) > 0 ? "战队升级后可以继续提升" : "已满级";
}

std::string WhatItHasLearnt(const clsMercenaryData& companion) {
  const std::string limit = WhyItKnowsAll(companion);
  const double needed = CompanionExpOf(companion.GetMLevel());
  if (needed == 0) return limit;
  return text::Format("%d/%d", {companion.GetExp(), needed}) + (limit.empty() ? "" : "   ") + limit;
}

// Its level, and how far so many books would raise it: that part blinks.
void ShowLesson(const clsCompBaseUI& frame, const clsMercenaryData& companion, double more = 0) {
  const double needed = std::max(CompanionExpOf(companion.GetMLevel()), 1.0);
  ProgressBar &bar = frame.Comp<ProgressBar>("ExpBar"_n),
              &ahead = frame.Comp<ProgressBar>("AheadBar"_n);
  for (ProgressBar* const each : {&bar, &ahead}) each->SetMaxValue(needed);
  bar.SetValue(companion.GetExp());
  ahead.SetValue(std::min(companion.GetExp() + more, needed));
  ahead.SetVisible(more > 0);
  if (!ahead.HasActions()) BlinkAhead(ahead);
}

// Several books at once.
void ChooseBooks(clsCompBaseUI& frame, int companionId, const ItemRow& book) {
  const auto show = [&frame, root = frame.GetUiParent(), companionId](double more) {
    const Ref<clsMercenaryData> companion = UserMgr().Hero()->FindMercenary(companionId);
    if (root && companion) ShowLesson(frame, *companion, more);
  };
  itemFrames().ShowSlider(
      {.Text = "培养",
       .UseText1 = "本数",
       .ItemId = book.id,
       .ItemMaxNum = static_cast<int>(bag().GetItemAmountByItemId(book.id)),
       .CodeOnConfirm =
           [=, id = book.id](int count) {
             Asks("s_mercenary_add_exp"_n, {companionId, id, count})();
           },
       .CodeOnExit = [show](int) { show(0); },
       .CodeOnChange = [show, exp = book.MercenaryExp](int count) { show(count * exp); }});
}

// What it can be given: books, and medals that make it stronger for good.
void ShowGifts(clsCompBaseUI& frame, const clsMercenaryData& companion) {
  const int companionId = companion.GetId();
  const std::string limit = WhyItKnowsAll(companion);
  Table gifts;
  for (const ItemRow& item : ItemRow::kTable) {
    const bool isBook = item.MercenaryExp > 0;
    if (!isBook && item.MercenaryGains.Empty()) continue;
    if (item.Shed.empty() && !bag().Has(item.id)) continue;  // it comes from nowhere
    gifts.Push(Table{{"Id", item.id},
                     {"Name", item.name},
                     {"Desc", isBook && !limit.empty() ? Value(limit) : Value(item.Desc)}});
  }
  ShowLesson(frame, companion);
  const auto show = [=, &frame](clsCompBaseUI& row, const Value& gift) {
    const int id = gift["Id"_n].Int();
    const ItemRow& item = ItemRow::kTable.At(id);
    const bool isBook = item.MercenaryExp > 0, isOfUse = !isBook || limit.empty();
    const double held = bag().GetItemAmountByItemId(id);
    clsItemIcon icon(&row.Comp("Icon"_n), Reward(id, 1));
    icon.ShowIcon1(1);
    icon.CraateShedFrame();
    row.Comp<Button>("GiveBtn"_n).SetEnabled(held > 0 && isOfUse);
    row.OnClick("GiveBtn"_n, isBook ? Asks("s_mercenary_add_exp"_n, {companionId, id, 1})
                                    : Asks("s_mercenary_add_attr"_n, {companionId, id}));
    row.Show("MoreBtn"_n, isBook && isOfUse && held > 1);
    row.OnClick("MoreBtn"_n, [=, &frame, &item] { ChooseBooks(frame, companionId, item); });
  };
  frame.FillList("List"_n, "companion/gift", gifts, show);
}

void ShowBonds(clsCompBaseUI& page, const clsMercenaryData& companion) {
  const auto hasJoined = [](int id) { return UserMgr().Hero()->FindMercenary(id); };
  Table bonds;
  for (const Id<BondRow>& bond : MercenarySheetRow::kTable.At(companion.GetId()).Fetter) {
    const bool holds = bond->Holds(hasJoined);
    const std::string gain =
        bond->Health > 0
            ? text::Format("生命+%d%%", {bond->Health})
            : text::Format("%s每一击追加攻击力%d%%的伤害",
                           {SkillInfo::kTable.At(bond->UniqueSkill).name, bond->UniqueSkillDamage});
    bonds.Push(Table{
        {"Text", text::Format("%s与%s的羁绊：%s",
                              {holds ? "[m5]" : "[t7]", NamesOfCompanions(bond->ListId), gain})},
        {"State", holds ? "已激活" : "未激活"}});
  }
  page.FillList("Bonds"_n, "companion/bond", bonds);
}

// What bosses may fear.
std::string ElementOf(int companion) {
  const Value element = MercenarySheetRow::kTable.At(companion).fields["AttackAttr"_n];
  return element == "无"_n ? "" : "元素：" + element.ToText();
}

void ShowMain(clsCompBaseUI& page, clsMercenaryData& companion) {
  ShowFigure(page, companion.GetId(), companion.GetAttach());
  const double needed = CompanionExpOf(companion.GetMLevel());
  const auto percent = [&](Name rate) {
    return text::Format("%.1f%%", {companion.GetByName(rate).Number() * 100});
  };
  const bool isMage = companion.GetByName("AttrPrint"_n) == 2;
  page.FillTexts(Table{{"Name", NameOfCompanion(companion.GetId())},
                       {"Location", companion.GetByName("Location"_n)},  // as missions ask for it
                       {"Element", ElementOf(companion.GetId())},
                       {"Level", companion.GetMLevel()},
                       {"Rank", companion.GetRankLv()},
                       {"Star", companion.GetStar()},
                       {"Fighting", companion.GetFighting()},
                       {"Learnt", WhatItHasLearnt(companion)},
                       {"Atk", std::max(companion.GetByName("Atk"_n).Number(),
                                        companion.GetByName("MagAtk"_n).Number())},
                       {"MaxHp", companion.GetByName("MaxHp"_n)},
                       {"Def", std::floor(companion.GetByName("Def"_n).Number())},
                       {"MagDef", std::floor(companion.GetByName("MagDef"_n).Number())},
                       {"Crit", percent(isMage ? "MagCritRate"_n : "CritRate"_n)},
                       {"CritFactor", percent("CritFactor"_n)}});
  ProgressBar& bar = page.Comp<ProgressBar>("ExpBar"_n);
  bar.SetMaxValue(std::max(needed, 1.0));
  bar.SetValue(needed > 0 ? companion.GetExp() : 1);
  ShowBonds(page, companion);
  page.OnClick("UpBtn"_n, [&page, id = companion.GetId()] {
    const Ref<clsMercenaryData> chosen = UserMgr().Hero()->FindMercenary(id);
    if (chosen) ShowGifts(page.SetPart("Frame"_n, "companion/gifts"), *chosen);
  });
  if (const auto gifts = page.Part("Frame"_n)) ShowGifts(*gifts, companion);
}

// ---- Its rank

void ShowPiece(clsCompBaseUI& frame, int companion, int ItemId) {
  const ItemRow& item = ItemRow::kTable.At(ItemId);
  const double held = bag().GetItemAmountByItemId(ItemId);
  frame.FillTexts(Table{{"Name", item.name}, {"Desc", item.Desc}, {"Held", held}});
  Node& holder = frame.Comp("Icon"_n);
  holder.RemoveAllChild();
  clsItemIcon(&holder, Reward(ItemId, 1)).ShowIcon();
  frame.Comp<Button>("WearBtn"_n).SetEnabled(held > 0);
  frame.OnClick("WearBtn"_n, Asks("s_mercenary_wield_equip"_n, {companion, ItemId}));
  const CompoundRow* const recipe = CompoundRow::kTable.Find(ItemId);
  frame.Show("FuseBtn"_n, recipe);
  if (recipe) {
    const Reward& lower = recipe->Materials.front();
    frame.Comp<Button>("FuseBtn"_n)
        .Caption()
        ->SetText(text::Format(
            "用%s合成 %d/%d",
            {lower.item->name, bag().GetItemAmountByItemId(lower.item.Int()), lower.Amount}));
    OfferStep(frame, "FuseBtn"_n, {.price = recipe->Materials},
              Asks("s_item_compound"_n, {ItemId}));
  }
  frame.OnClick("ShedBtn"_n,
                [ItemId] { itemFrames().ShowShedFrame({.ItemId = ItemId, .NeedAmount = 1}); });
}

void ShowRank(clsCompBaseUI& page, clsMercenaryData& companion, OpenedItem& opened) {
  const int id = companion.GetId();
  const CompanionRankRow* const next = CompanionRankRow::After(companion.GetRankLv());
  page.FillTexts(
      Table{{"Name", NameOfCompanion(id)},
            {"Rank", companion.GetRankLv()},
            {"Gain", next ? text::Format("基础攻击、生命：每件装备 +%d%%，进阶后共 +%d%%",
                                         {kPercentOfPiece, kPercentOfRank})
                          : ""}});
  page.Show("Pieces"_n, next);
  GrowthStep step = next ? GrowthStep{.barrier = next->Barrier(companion.GetMLevel())}
                         : GrowthStep::Done("已达到最高阶");
  bool isOpen = false;
  for (int i = 0; next && i < CompanionRankRow::kPieces; ++i) {
    const int ItemId = next->Items[i].Int();
    const bool isWorn = IsWorn(companion.GetItems(), ItemId);
    const bool isHeld = bag().GetItemAmountByItemId(ItemId) > 0;
    Node& holder = page.Comp(Numbered("Piece", i + 1));
    holder.RemoveAllChild();
    clsItemIcon icon(&holder, Reward(ItemId, 1));
    isWorn ? icon.ShowIcon() : icon.ShowIcon1(1);
    const bool isThere = isHeld || CanMakePiece(next->Items[i]);
    if (isThere && !isWorn && Fights(companion)) icon.ShowRedDot();
    if (isWorn) {
      icon.CreateHoverTips();
    } else {
      const auto open = [&page, &opened, id, ItemId] {
        opened = {id, ItemId};
        ShowPiece(page.SetPart("Frame"_n, "companion/piece"), id, ItemId);
      };
      icon.OnTap(open);
      if (page.Part("Frame"_n) && opened == OpenedItem(id, ItemId)) {
        isOpen = true;
        open();
      }
      if (step.barrier.empty()) step.barrier = "集齐四件装备后可以进阶";
    }
  }
  ShowFigure(page, next ? 0 : id, companion.GetAttach());
  ShowStep(page, step, Asks("s_mercenary_ranklv_up"_n, {id}));
  if (!isOpen) page.EndPart("Frame"_n);
}

// ---- Its stars

void ShowStars(clsCompBaseUI& page, clsMercenaryData& companion) {
  const int id = companion.GetId(), star = companion.GetStar();
  const GrowthStep step = CompanionStarRow::After(id, star);
  page.FillTexts(Table{
      {"Name", NameOfCompanion(id)},
      {"Gain", step.price.empty() ? "" : text::Format("基础攻击、生命 +%d%%", {kPercentOfStar})}});
  Node& stars = page.Comp("Stars"_n);
  stars.RemoveAllChild();
  for (int i = 0; i < CompanionStarRow::kMost; ++i) {
    const Hold<Sprite> sprite = resMgr().CreateSprite("通用新_星星1"_n);
    sprite->SetPosition((i - (CompanionStarRow::kMost - 1) / 2.0) * 60, 0);
    if (i >= star) sprite->SetDrawFlag(DrawFlag::Grey);
    stars.AddChild(sprite);
  }
  ShowFigure(page, id, companion.GetAttach());
  ShowStep(page, step, Asks("s_mercenary_star_up"_n, {id}));
}

// ---- Somebody who has not joined yet

void ShowStranger(clsCompBaseUI& page, int companion) {
  const Value& sheet = MercenarySheetRow::kTable.At(companion).fields;
  page.FillTexts(Table{{"Name", NameOfCompanion(companion)},
                       {"Location", sheet["Location"_n]},
                       {"Weapon", sheet["Weapon"_n]},
                       {"Element", ElementOf(companion)}});
  ShowFigure(page, companion, {});
  Node& portrait = page.Comp("Icon"_n);
  portrait.RemoveAllChild();
  portrait.AddChild(resMgr().CreateSprite(PortraitOf(companion)));
  ShowStep(page, {.price = CompoundRow::kTable.At(CardOf(companion)).Materials},
           Asks("s_item_compound"_n, {CardOf(companion)}));
  const IntroductionRow* const introduction = introductions().Of(companion);
  page.Show("MeetBtn"_n, introduction);
  page.OnClick("MeetBtn"_n, [introduction] { uiMgr().Show(introduction->View); });
}

}  // namespace

void AddCompanions(Client& client) { client.Add<Companions>(); }

Companions::Companions() {
  AddCompanionChecks();
  const auto withItem = [](auto show) {
    return [show, opened = OpenedItem()](clsCompBaseUI& page, clsMercenaryData& companion) mutable {
      show(page, companion, opened);
    };
  };
  OfferCompanionWindow("MercenarynewView"_n, "伙 伴",
                       {.pages = {{"伙伴", "companion/main", ShowMain, {15}},
                                  {"进阶", "companion/rank", withItem(ShowRank), {1, 17, 29}},
                                  {"潜力", "companion/potential", ShowPotential, {4, 33}, "潜力"},
                                  {"升星", "companion/star", ShowStars, {31}},
                                  {.tab = "时装",
                                   .layout = "companion/fashions",
                                   .show = withItem(ShowFashions),
                                   .badges = {19, 5},
                                   .look = [](int id) { MercenaryMgr().ForgetNewFashions(id); }},
                                  {"档案", "companion/archive", ShowArchive, {3}}},
                        .strangersLayout = "companion/biography",
                        .showStranger = ShowStranger,
                        .strangersBadges = {2}});
  AnswerCompanionBadges();
  AnswerPotentialBadges();
  Client::Current().Provide<MercenaryService>(*this);
  uiMgr().Offer("MercenaryBirthView"_n, "main/mercenaryBirthUI",
                [](clsCompBaseUI& view, const Args& params) {
                  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(params[0]);
                  if (!row) return ReleaseMercenaryBirthView();
                  view.FillTexts(Table{{"Name", row->fields["Name"_n]},
                                       {"Weapon", row->fields["Weapon"_n]},
                                       {"Location", row->fields["Location"_n]},
                                       {"Element", ElementOf(row->id)}});
                  view.Comp("Icon"_n).AddChild(resMgr().CreateSprite(PortraitOf(row->id)));
                  ShowFigure(view, row->id, {});
                });
}

bool Companions::LeaveToLottery(const Value& MercenaryId) {
  return lottery().LeaveToDraw(MercenaryId);
}

Ref<clsComp2D> Companions::ShowMercenaryBirthView(const Value& MercenaryId) {
  ::ShowMercenaryBirthView({MercenaryId});
  return GetObjMercenaryBirthView();
}

// For several who can wear it once, and that is the captain if he can. A lesson leads there by
// itself.
void Companions::ShowNewFashion(const Value& ItemId, const Value& MercenaryId, int OwnedCount,
                                const Value& BestId) {
  const int captain = UserMgr().Hero()->GetUseMid().Int();
  const bool isForAnother = MercenaryId != captain && CanWearFashion(captain, ItemId.Int());
  if (BestId && !isForAnother && !guide().HasLesson()) {
    popupMgr().AddFirstFrame(
        [=] { return TellNewFashion(MercenaryId.Int(), ItemId.Int(), OwnedCount, BestId.Int()); });
  }
  popupMgr().EndPopupView();
}

int Companions::GetQualityNum(int MercenaryId) const {
  const ItemRow* const card = ItemRow::kTable.Find(CardOf(MercenaryId));
  return card ? card->Quality : 1;
}

bool Companions::HasData(const Value& MercenaryId) const {
  return UserMgr().Hero() && UserMgr().Hero()->FindMercenary(MercenaryId);
}

std::vector<int> Companions::GetEffects(int MercenaryId) const {
  if (!HasData(MercenaryId)) return {};
  return EffectsOfSuits(KindsOf(RunesIn(*UserMgr().Hero()->FindMercenary(MercenaryId))));
}
