-- The role's mounts; one that is chosen rears. Injected: list, picture, page, feed, ride.
local View, rides, bag = Orvex.RideModelShow, Orvex.PlayerData.Instance.RideData, ModelManager.BagDataModel
local starsOfStage = 3
local fill, chosen, number  -- the row that the page shows, and where it stands in the list

local function IsOwn(row) return row.id <= rides.Stage or rides:GetFeatureRideInfo(row.id) ~= nil end
local function Note(row)
    if rides.Stage == 0 then return Common.GetDoc(10532, tostring(t_funcopen[3].level)) end
    return Common.GetDoc(rides.RideID == row.id and 10528 or IsOwn(row) and 10527 or 10529)
end

local function ShowRow(part, row)
    Panel.Icon(part, 'Icon', 'Common:ride')
    Panel.Text(part, 'Label', row.name)
    Panel.Text(part, 'Note', Note(row))
end

local function ShowPage(row, i)
    if chosen ~= row then
        View.ShowRideModel(row.id)
        View.ShowEnterAnimation()
    end
    chosen, number = row, i
    Panel.Heading(page, 'Heading', {icon = 'Common:ride'}, row.name, Note(row))
    Panel.Text(page, 'Words', Common.GetDoc(10541))
    local figures = {{Common.GetDoc(10531), tostring(row.speed or t_horse[1].speed)}}
    if row.id == rides.Stage then
        figures[2] = {Common.GetDoc(10536), ('%d / %d'):format(rides.StarProgress, starsOfStage)}
        if t_horse[row.id + 1] then
            local item, count = table.unpack(row.consume_item)
            figures[3] = {t_item[item].name, ('%d / %d'):format(bag:GetItemNumber(0, item), count)}
        end
    end
    Panel.Figures(page, 'Figures', figures)
    local isSaddled = rides.RideID == row.id
    Panel.Enable(feed, nil, row.id == rides.Stage and rides.IsCanAdvance)
    Panel.Enable(ride, nil, IsOwn(row))
    Panel.Text(ride, 'Label', Common.GetDoc(not isSaddled and 10526 or rides.RideState == 1 and 10525 or 10524))
end

local function Show()
    local rows = {}
    for _, row in ipairs(t_horse) do rows[#rows + 1] = row end
    for _, row in pairs(t_horseskin) do rows[#rows + 1] = row end
    table.sort(rows, function(one, other) return one.id < other.id end)
    fill(rows, number or 1)
end

function Awake()
    fill = Panel.List(list, ShowRow, '', ShowPage)
    Panel.Click(feed, nil, function() rides.SendLevelUpRequest(0, 0) end, {'GE_RIDE_LEVEL_UP'})
    Panel.Click(ride, nil, function()
        if rides.RideID ~= chosen.id then return rides.SendChangeRideRequest(chosen.id) end
        rides:SendChangeRideStateRequest(1 - rides.RideState)
    end)
    for _, event in ipairs {'INFO', 'STAGE_CHANGE', 'CHANGE_RIDE'} do Panel.Hear(self, 'GE_RIDE_' .. event, Show) end
    Panel.Hear(self, 'GE_RIDE_LEVEL_UP', function(answer)
        if answer.intParameter ~= 0 then Common.ShowTips(Common.GetDoc(10052)) end
        Show()
    end)
end

function OnShow()
    chosen = nil
    Show()
    picture:SetActive(true)
end

function OnHide()
    picture:SetActive(false)
    View.HideRideModel()
end
