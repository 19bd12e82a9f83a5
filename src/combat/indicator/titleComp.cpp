/*
 * Builds the plate over a character: a name row with rank icon, a guild row and an honour title,
 * all under m_BasePanel. For a team member it is filled once in the constructor. For others it
 * subscribes to the user record, and each change redraws the row it concerns. Rows are made at
 * first need, so the update methods can run in any order. The event is removed from the record
 * when the component is destroyed.
 */
#include "combat/indicator/titleComp.h"

#include "combat/services.h"
#include "core/text.h"
#include "record/honorRow.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/fontStyle.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr double kRowHeight = 32, kGuildY = -30, kHonorY = -54;
constexpr double kRankMargin = 17;  // the clear edges of a rank's picture

}  // namespace

clsTitleComp::clsTitleComp(clsSceneObj& owner, bool isTeam) : Comp(owner), m_IsTeam(isTeam) {
  const clsBase3DScene* const scene = Cur3DScene();
  m_BasePanel = overhead::AddPanel(scene && owner.HasHeroUid() ? scene->m_OwerStrandNode
                                                               : overhead::Container());
  if (isTeam) {
    UpdateTeamNameInfo();
    // The name from the team service is written first and stays if there is no user record;
    // otherwise the record's name replaces it.
    if (const Ref<clsUserData> record = UserMgr().GetUserDataByUid(owner.GetUid())) {
      UpdateNameInfo(*record);
      UpdateGuildInfo(*record);
      UpdateTitleInfo(*record);
    }
  }
  clsTitleComp::OnModelChange();
}

void clsTitleComp::OnDestroy() {
  if (m_Record) m_Record->RemoveEvent("clsTitleComp"_n);
  overhead::Remove(m_BasePanel);
  clsBaseComp::OnDestroy();
}

void clsTitleComp::OnModelChange() {
  overhead::FollowAmongNames(m_BasePanel, m_CtrlObj, overhead::kPlateShrink);
  // The record may not be there yet, so each change of model tries again until it is found.
  if (!m_IsTeam && !m_Record) Subscribe();
}

void clsTitleComp::Subscribe() {
  m_Record = UserMgr().GetUserDataByUid(m_CtrlObj.GetUid());
  if (!m_Record) return;
  const auto update = [this](const Raised& change) {
    if (change.name == "GuildName"_n) return UpdateGuildInfo(*m_Record);
    if (change.name == "UsedHonorId"_n) return UpdateTitleInfo(*m_Record);
    // The other events listed below all concern the name row, as the faction decides the rank
    // icon.
    UpdateNameInfo(*m_Record);
  };
  // Removed before it is added, so the record holds one handler under this name.
  m_Record->RemoveEvent("clsTitleComp"_n);
  m_Record->AddEvent(
      "clsTitleComp"_n,
      {"Name"_n, "GuildName"_n, "ZhenYingUid"_n, "ZhenYingPosition"_n, "UsedHonorId"_n},
      IfAlive(this, update), true);
}

// ---- The name

void clsTitleComp::EnsureNameRow() {
  if (m_NamePanel) return;
  m_NamePanel = overhead::AddBoard(m_BasePanel, "主界面新_icon底2"_n, {196, kRowHeight});
  m_NameLab = overhead::CreateLabel(m_NamePanel, {.box = {300, 18}});
}

void clsTitleComp::UpdateTeamNameInfo() {
  EnsureNameRow();
  SetFontStyle(m_NameLab, "m12"_n);
  m_NameLab->SetText(PlainText(teamService().GetMemberName(m_CtrlObj.GetObjUid())));
  m_NamePanel->SetPosition(0, -10);
}

void clsTitleComp::UpdateNameInfo(const clsUserData& record) {
  EnsureNameRow();
  // Set anew each time, since UpdateLobbyInfo may have given the label another style.
  SetFontStyle(m_NameLab, m_CtrlObj.HasHeroUid() ? "m14"_n : "m12"_n);
  m_NameLab->SetText(PlainText(record.GetName()));

  const bool hasFaction = record.GetZhenYingUid().Number() != 0;
  const Name rank = hasFaction ? factions().GetCurLevelByUid(m_CtrlObj.GetObjUid()) : Name();
  m_NameIcon->RemoveFromParent();
  m_NameIcon = overhead::AddSprite(m_NamePanel, rank.Empty() ? "主界面新_图标头衔1"_n : rank,
                                   {-m_NameLab->TextSize().w / 2, 1});
  // Moves the name aside so that icon and text are centred together. With a text 80 wide and an
  // icon 57 wide the icon sits at -40 and the label at 20: without its clear edges the icon covers
  // -60 to -20 and the text -20 to 60, if both are centred on their positions.
  m_NameLab->SetPosition((m_NameIcon->GetSize().w - kRankMargin) / 2, 0);
  // Has to come last, as it places the emblem by the position of the new rank icon.
  if (sceneMgr().IsCurScene("CampScene")) UpdateLobbyInfo(record);
}

void clsTitleComp::UpdateLobbyInfo(const clsUserData& record) {
  constexpr double kEmblemScale = 0.7;
  const Ref<clsUserData> hero = UserMgr().Hero();
  if (hero && hero->GetZhenYingUid() != record.GetZhenYingUid()) SetFontStyle(m_NameLab, "t8"_n);
  m_NamePanel->SetSize(220, kRowHeight);

  const Name emblem = factions().GetFactionIconImagePath(record.GetZhenYingUid());
  if (!m_ZhenYingIcon && !emblem.Empty()) m_ZhenYingIcon = overhead::AddSprite(m_NamePanel, emblem);
  // Half of this sum is the distance between the middles of two pictures that touch. A rank 57
  // wide and an emblem 100 wide give 40 + 70 = 110, so the emblem goes 55 to the left.
  const double widths =
      m_NameIcon->GetSize().w - kRankMargin + m_ZhenYingIcon->GetSize().w * kEmblemScale;
  m_ZhenYingIcon->SetScale(kEmblemScale);
  m_ZhenYingIcon->SetPosition(m_NameIcon->GetPosition().x - widths / 2, 0);
}

// ---- Guild and honour title

void clsTitleComp::UpdateGuildInfo(const clsUserData& record) {
  if (!m_GuildPanel) {
    m_GuildPanel = overhead::AddBoard(m_BasePanel, "主界面新_icon底3"_n, {});
    m_GuildPanel->SetPosition(0, kGuildY);
    m_GuildLab = overhead::CreateLabel(m_GuildPanel, {.box = {300, 18}, .fontStyle = "m15"_n});
  }
  m_GuildPanel->SetVisible(!record.GetGuildName().empty());
  m_GuildLab->SetText("<" + PlainText(record.GetGuildName()) + ">");
  // The board is sized after the text is set, so that it fits the new name with 20 to spare on
  // either side.
  m_GuildPanel->SetSize(m_GuildLab->TextSize().w + 40, kRowHeight);
}

void clsTitleComp::UpdateTitleInfo(const clsUserData& record) {
  const int id = record.GetUsedHonorId();
  // An unchanged id keeps the title as it is, so an animated one does not start over.
  if (std::exchange(m_HonorId, id) == id) return;
  std::exchange(m_TitlePanel, nullptr)->RemoveFromParent();
  // Without a title m_TitlePanel stays null, and GetTitlePosAndSize reports none.
  if (id <= 0) return;

  m_TitlePanel = overhead::AddPanel(m_BasePanel, {0, kHonorY});
  const HonorRow* const honor = HonorRow::kTable.Find(id);
  if (!honor) return;
  // Offset[1] counts downwards: an offset of 5 and 10 puts the panel at (5, -64).
  m_TitlePanel->SetPosition(honor->Offset[0], kHonorY - honor->Offset[1]);
  AddHonorTitle(m_TitlePanel, *honor);
}

// Fills `parent` by the row's ShowType: one sprite, one looping flash, or a text on a board. It
// keeps no state, so removing `parent` removes the title.
void AddHonorTitle(const Ref<Node>& parent, const HonorRow& honor) {
  if (honor.ShowType == HonorRow::kPicture) overhead::AddSprite(parent, honor.Icon);
  if (honor.ShowType == HonorRow::kAnimation) {
    // For an animation, Icon holds the number of the flash as text.
    overhead::AddLoopingFlash(parent, text::ToNumber(honor.Icon.Str()).Int());
  }
  if (honor.ShowType != HonorRow::kText) return;
  const Ref<Sprite> board = overhead::AddBoard(parent, honor.Quality->SrcName, {});
  const Ref<Label> label =
      overhead::CreateLabel(parent, {.fontSize = 20, .box = {0, 20}, .at = {0, -2}}, honor.name);
  label->SetColor(static_cast<std::uint32_t>(honor.Quality->FontColor));
  const Size size = label->TextSize();
  label->SetSize(size.w + 1, 20);
  // The board was added before the label but gets its size last, from the measured text: 100 by 20
  // gives a board of 160 by 55.
  board->SetSize(size.w + 60, size.h + 35);
}

// Gives the position alone, relative to m_BasePanel.
std::optional<Vec2> clsTitleComp::GetTitlePosAndSize() const {
  return m_TitlePanel ? std::optional(m_TitlePanel->GetPosition()) : std::nullopt;
}
