// Written by scripts/icon-data.ts from the installed icon and emoji sets.
export const tablerTags: string = `accessible|accessibility wheelchair disability handicapped a11y inclusive person ada barrier-free accessible
ad|advertisement advert advertising marketing commercial promotion sponsored ads billboard ad
ad-circle|advertisement advert advertising marketing commercial promotion sponsored ads billboard round ad circle
adjustments|settings sliders equalizer controls filter options tune preferences mixer configure adjustments
adjustments-horizontal|settings sliders equalizer controls filter options tune preferences mixer configure adjustments horizontal
aerial-lift|cable-car gondola ski-lift chairlift cableway tramway mountain ski transport aerial lift
affiliate|network connections affiliate-marketing referral partners hub nodes share social affiliate
air-balloon|hot-air-balloon travel flight fly adventure sky trip tourism air balloon
air-conditioning-disabled|ac air-conditioner aircon cooling cold climate hvac temperature home appliance off inactive air conditioning disabled
alarm|alarm-clock clock time wake-up reminder timer ring morning alarm
alarm-minus|alarm-clock clock time wake-up reminder timer ring morning remove subtract alarm minus
alarm-plus|alarm-clock clock time wake-up reminder timer ring morning add new create alarm plus
alarm-snooze|alarm-clock clock time wake-up reminder timer ring morning sleep nap later alarm snooze
album|photos gallery images pictures music collection playlist cd media album
alert-circle|warning error info danger caution attention exclamation notice round alert circle
alert-hexagon|warning error info danger caution attention exclamation notice hex alert
alert-octagon|warning error info danger caution attention exclamation notice stop-sign alert octagon
alert-square|warning error info danger caution attention exclamation notice box square
alert-square-rounded|warning error info danger caution attention exclamation notice box squircle alert square
alert-triangle|warning caution danger error hazard exclamation attention risk notice alert triangle
alien|ufo extraterrestrial space et martian creature sci-fi outer-space alien
align-box-bottom-center|alignment layout position text-align flexbox justify container anchor middle centered align box bottom center
align-box-bottom-left|alignment layout position text-align flexbox justify container anchor align box bottom left
align-box-bottom-right|alignment layout position text-align flexbox justify container anchor align box bottom right
align-box-center-bottom|alignment layout position text-align flexbox justify container anchor middle centered align center bottom
align-box-center-middle|alignment layout position text-align flexbox justify container anchor centered align box center middle
align-box-center-stretch|alignment layout position text-align flexbox justify container anchor fill middle centered align center stretch
align-box-center-top|alignment layout position text-align flexbox justify container anchor middle centered align center top
align-box-left-bottom|alignment layout position text-align flexbox justify container anchor align box left bottom
align-box-left-middle|alignment layout position text-align flexbox justify container anchor centered align box left middle
align-box-left-stretch|alignment layout position text-align flexbox justify container anchor fill align
align-box-left-top|alignment layout position text-align flexbox justify container anchor align box left top
align-box-right-bottom|alignment layout position text-align flexbox justify container anchor align box right bottom
align-box-right-middle|alignment layout position text-align flexbox justify container anchor centered align box right middle
align-box-right-stretch|alignment layout position text-align flexbox justify container anchor fill align
align-box-right-top|alignment layout position text-align flexbox justify container anchor align box right top
align-box-top-center|alignment layout position text-align flexbox justify container anchor middle centered align box top center
align-box-top-left|alignment layout position text-align flexbox justify container anchor align box top left
align-box-top-right|alignment layout position text-align flexbox justify container anchor align box top right
analyze|analytics analysis data statistics insights research report chart examine analyze
aperture|camera lens shutter photography photo iris diaphragm focus aperture
app-window|browser application interface webpage website desktop program software screen app window
apple|fruit food healthy fresh diet vegetarian nutrition snack apple
apps|applications grid launcher menu dashboard app-drawer modules widgets apps
archive|storage box archived save backup files records storage-box archive
arrow-autofit-content|fit-content resize horizontal expand width layout pointer navigation arrow autofit content
arrow-autofit-down|fit resize south downward bottom layout pointer navigation arrow autofit down
arrow-autofit-height|fit-height resize vertical expand layout pointer navigation direction arrow autofit height
arrow-autofit-left|fit resize west previous back layout pointer navigation arrow autofit left
arrow-autofit-right|fit resize east next forward layout pointer navigation arrow autofit right
arrow-autofit-up|fit resize north upward top layout pointer navigation arrow autofit
arrow-autofit-width|fit-width resize horizontal expand layout pointer navigation direction arrow autofit width
arrow-badge-down|chevron caret arrowhead direction rank south downward bottom arrow badge down
arrow-badge-left|chevron caret arrowhead direction rank west previous back arrow badge left
arrow-badge-right|chevron caret arrowhead direction rank east next forward arrow badge right
arrow-badge-up|chevron caret arrowhead direction rank north upward top arrow badge
arrow-big-down|large bold thick direction south downward bottom downvote download arrow big down
arrow-big-down-line|large bold thick direction south downward bottom pointer arrow big down line
arrow-big-down-lines|large bold thick direction south downward bottom pointer arrow big down lines
arrow-big-left|large bold thick direction west previous back pointer arrow big left
arrow-big-left-line|large bold thick direction west previous back pointer arrow big left line
arrow-big-left-lines|large bold thick direction west previous back pointer arrow big left lines
arrow-big-right|large bold thick direction east next forward pointer arrow big right
arrow-big-right-line|large bold thick direction east next forward pointer arrow big right line
arrow-big-right-lines|large bold thick direction east next forward pointer arrow big right lines
arrow-big-up|large bold thick direction north upward top shift upvote arrow big
arrow-big-up-line|large bold thick direction north upward top shift caps-lock keyboard arrow big line
arrow-big-up-lines|large bold thick direction north upward top shift caps-lock keyboard arrow big lines
arrow-down-circle|direction south downward bottom round circular pointer navigation arrow down circle
arrow-down-rhombus|direction south downward bottom diamond pointer navigation arrow down rhombus
arrow-down-square|direction south downward bottom box pointer navigation arrow down square
arrow-guide|route bend path direction west navigation pointer arrow guide
arrow-left-circle|direction west previous back round circular pointer navigation arrow left circle
arrow-left-rhombus|direction west previous back diamond pointer navigation arrow left rhombus
arrow-left-square|direction west previous back box pointer navigation arrow left square
arrow-move-down|direction south downward bottom shift drag pointer navigation arrow move down
arrow-move-left|direction west previous back shift drag pointer navigation arrow move left
arrow-move-right|direction east next forward shift drag pointer navigation arrow move right
arrow-move-up|direction north upward top shift drag pointer navigation arrow move
arrow-right-circle|direction east next forward round circular pointer navigation arrow right circle
arrow-right-rhombus|direction east next forward diamond pointer navigation arrow right rhombus
arrow-right-square|direction east next forward box pointer navigation arrow right square
arrow-up-circle|direction north upward top round circular pointer navigation arrow circle
arrow-up-rhombus|direction north upward top diamond pointer navigation arrow rhombus
arrow-up-square|direction north upward top box pointer navigation arrow square
artboard|canvas frame design workspace drawing graphics art-board layout artboard
article|post blog news document text page story newspaper content article
aspect-ratio|crop resize dimensions proportions 16-9 frame screen aspect ratio
assembly|component module part build manufacturing package piece assembly
asset|assets resource component node network module library asset
atom-2|science physics chemistry nuclear molecule electron react laboratory atom
automatic-gearbox|transmission gear-shift car drive vehicle gear-shifter car-transmission stick shifter automotive
avocado|fruit food vegetable guacamole healthy diet vegan
award|medal prize achievement reward winner ribbon badge certificate award
baby-carriage|stroller pram buggy infant child pushchair newborn child-care family baby carriage
backspace|delete erase remove keyboard key clear undo backspace
badge|label tag rank military chevron insignia rank-insignia army badge
badge-2k|resolution video quality screen display video-quality hd uhd label tag badge
badge-3d|three-dimensional movie cinema glasses video label 3d-movie stereoscopic badge 3d
badge-4k|uhd ultra-hd resolution video quality screen display badge 4k
badge-5k|resolution video quality screen display video-quality hd uhd label tag
badge-8k|resolution video quality screen display video-quality hd uhd label tag badge 8k
badge-ad|advertisement sponsored promoted marketing label ads promotion tag badge ad
badge-ar|augmented-reality label virtual 3d ar-badge mixed-reality tag technology badge ar
badge-cc|closed-captions captions subtitles accessibility video label subtitles-on transcript badge cc
badge-hd|high-definition 720p 1080p resolution video quality screen display badge hd
badge-sd|standard-definition resolution video quality screen display low-quality 480p badge sd
badge-tm|trademark brand legal label symbol trademark-symbol registered copyright tag badge tm
badge-vo|voice-over voiceover audio narration video label dubbing narrator badge vo
badge-vr|virtual-reality headset 3d label vr-badge vr-headset virtual tag technology badge vr
badge-wc|toilet restroom bathroom washroom lavatory label water-closet public-toilet badge wc
badges|badge label tag rank military chevron insignia ranks multiple badges
ball-american-football|american-football rugby nfl sport game sports team-sport play match athletics ball american football
ball-basketball|nba hoop sport game sports team-sport play match athletics ball basketball
ball-bowling|ten-pin sport game strike sports team-sport play match athletics ball bowling
ball-tennis|padel sport game racket sports team-sport play match athletics ball tennis
ball-volleyball|beach-volleyball sport game sports team-sport play match athletics ball volleyball
balloon|party birthday celebration festival helium decoration balloons party-decoration balloon
ballpen|pen write writing ballpoint edit sign signature stationery ballpen
ban|block forbidden prohibited banned not-allowed denied no-entry restricted cancel ban
banana|fruit food healthy tropical snack yellow potassium vegan banana
bandage|band-aid plaster bandaid wound injury first-aid medical bandage
barbell|dumbbell weights gym fitness workout exercise weightlifting training barbell
barrier-block|roadblock construction road-closed obstacle blocked roadwork under-construction roadblock-sign barrier block
basket|shopping cart shopping-basket ecommerce shop store buy checkout basket
bat|animal halloween vampire night spooky nocturnal animal-bat vampire-bat batman bat
bath|bathtub bathroom shower spa hotel wash tub bathing relax bath
battery|power energy charge level phone mobile empty battery
battery-1|power energy charge level phone mobile low battery
battery-2|power energy charge level phone mobile medium half battery
battery-3|power energy charge level phone mobile high battery
battery-4|power energy charge level phone mobile full charged battery
battery-automotive|car-battery vehicle accumulator power 12v electric car-maintenance battery automotive
battery-vertical|power energy charge level phone mobile empty battery vertical
battery-vertical-1|power energy charge level phone mobile low battery vertical
battery-vertical-2|power energy charge level phone mobile medium half battery vertical
battery-vertical-3|power energy charge level phone mobile high battery vertical
battery-vertical-4|power energy charge level phone mobile full charged battery vertical
battery-vertical-charging|power energy charge level phone mobile plug-in recharge battery vertical charging
bed|sleep bedroom hotel rest night furniture accommodation
bed-flat|sleep bedroom hotel rest night furniture accommodation lie-down
beer|drink alcohol pub bar mug pint brewery beer
bell|notification alert reminder notify alarm notifications ring inbox subscribe bell
bell-minus|notification alert reminder notify alarm remove subtract reduce less bell minus
bell-plus|notification alert reminder notify alarm add new create insert bell plus
bell-ringing|notification alert reminder notify alarm ring active new-notification bell ringing
bell-ringing-2|notification alert reminder notify alarm ring active new-notification bell ringing
bell-x|notification alert reminder notify alarm remove delete cancel close error bell
bell-z|notification alert reminder notify alarm snooze sleep mute do-not-disturb bell
bike|bicycle cycling cycle ride transport vehicle bike-lane mountain-bike bike
binary-tree|hierarchy structure algorithm data-structure nodes org-chart graph branching binary tree
binary-tree-2|hierarchy structure algorithm data-structure nodes org-chart graph branching binary tree
binoculars|search find explore view spy sightseeing zoom watch binoculars
biohazard|hazard toxic danger biological virus warning contamination biohazard
blade|razor shave shaving barber cut razor-blade grooming beard sharp blade
bleach-chlorine|laundry washing clothes care-label textile laundry-symbol washing-instructions cleaning chemical bleach chlorine
blender|mixer kitchen appliance smoothie juice cooking kitchen-appliance food-processor
blob|shape organic fluid amorphous splash blob-shape liquid irregular-shape abstract
blur|gaussian soft focus filter effect photo blurry defocus blur
bolt|lightning flash electricity power energy thunder fast zap bolt
bomb|explosive explosion dynamite danger blast mine grenade boom-explosion bomb
bone|skeleton dog medical anatomy fracture dog-bone pet orthopedic broken-bone bone
bong|smoking cannabis marijuana weed pipe drugs smoke 420 bong
book|read reading library education study literature novel ebook book
book-2|read reading library education study literature novel ebook book
bookmark|save saved favorite read-later tag marker bookmarks ribbon bookmark
bookmarks|save saved favorite read-later tag marker collection multiple saved-items bookmarks
boom|explosion blast bang burst kaboom comic pow boom
bottle|water drink plastic beverage flask water-bottle plastic-bottle bottle
bounce-left|jump ball motion animation bouncing rebound hop trajectory bounce left
bounce-right|jump ball motion animation bouncing rebound hop trajectory bounce right
bow|archery archer arrow hunting weapon target bow-and-arrow longbow bow
bowl|dish food soup kitchen meal cereal salad-bowl dinner bowl
bowl-chopsticks|asian ramen noodles rice food meal restaurant
bowl-spoon|soup cereal food meal breakfast soup-bowl porridge cereal-bowl
box|package parcel delivery shipping 3d cube product box
box-align-bottom|alignment position layout corner align-box flexbox placement anchor box align bottom
box-align-bottom-left|alignment position layout corner align-box flexbox placement anchor box align bottom left
box-align-bottom-right|alignment position layout corner align-box flexbox placement anchor box align bottom right
box-align-left|alignment position layout corner align-box flexbox placement anchor box align left
box-align-right|alignment position layout corner align-box flexbox placement anchor box align right
box-align-top|alignment position layout corner align-box flexbox placement anchor box align top
box-align-top-left|alignment position layout corner align-box flexbox placement anchor box align top left
box-align-top-right|alignment position layout corner align-box flexbox placement anchor box align top right
box-model-2|box-model css layout margin padding border spacing whitespace box model
box-multiple|stack layers copy duplicate boxes copies layered box multiple
brand-angular|angular angularjs google javascript typescript framework frontend web logo brand
brand-apple|apple mac macos ios iphone ipad company tech logo brand
brand-bitbucket|bitbucket atlassian git repository version-control code hosting logo brand
brand-discord|discord chat messaging voice gaming community server logo brand
brand-dribbble|dribbble design designer portfolio community showcase shots logo brand
brand-facebook|facebook fb meta social social-network social-media community logo brand
brand-github|github git repository code hosting version-control octocat microsoft developer logo brand
brand-google|google search alphabet search-engine web internet logo brand
brand-instagram|instagram ig meta social social-media photos stories reels logo brand
brand-kick|kick streaming live-streaming video streamer twitch-alternative logo brand
brand-linkedin|linkedin social professional network jobs career business microsoft logo brand
brand-messenger|messenger facebook-messenger meta chat messaging message logo brand
brand-open-source|open-source oss osi free-software license code community logo brand open source
brand-opera|opera browser web internet logo brand opera-gx norway
brand-patreon|patreon creator membership subscription donations support crowdfunding logo brand
brand-paypal|paypal payment money transfer online-payment checkout finance logo brand
brand-pinterest|pinterest pins images inspiration social boards logo brand
brand-signal|signal messenger messaging chat private encrypted secure logo brand
brand-sketch|sketch design ui vector editor mac prototyping logo brand
brand-snapchat|snapchat snap social messaging photos stories ghost logo brand
brand-spotify|spotify music streaming podcast playlist audio songs logo brand
brand-steam|steam valve games gaming store pc video-game logo brand
brand-stripe|stripe payment payments checkout online-payment fintech api logo brand
brand-tabler|tabler tabler-icons icons dashboard ui open-source logo brand
brand-tiktok|tiktok video short-video social social-media music bytedance logo brand
brand-tinder|tinder dating app match swipe love flame logo brand
brand-tumblr|tumblr blog blogging social social-media logo brand microblog posts
brand-twitter|twitter tweet x social social-media bird microblog logo brand
brand-vercel|vercel hosting deployment nextjs serverless frontend cloud triangle logo brand
brand-vimeo|vimeo video streaming player hosting logo brand videos creators
brand-weibo|weibo sina social social-media microblog china logo brand
brand-whatsapp|whatsapp meta messenger messaging chat phone message logo brand
brand-windows|windows microsoft os operating-system pc desktop logo brand
brand-x|x twitter tweet social social-media microblog logo brand
brand-youtube|youtube google video streaming channel player play youtuber logo brand
bread|bread loaf toast bakery food breakfast sandwich baguette
briefcase|briefcase business work job portfolio bag office suitcase career
briefcase-2|briefcase business work job portfolio bag office suitcase career
brightness|brightness light display screen sun luminosity contrast theme dark-mode light-mode half
brightness-2|brightness light display screen sun luminosity contrast theme settings
brightness-auto|brightness light display screen sun luminosity contrast auto automatic adaptive sensor
brightness-down|brightness light display screen sun luminosity contrast decrease dim darker lower minus down
brightness-half|brightness light display screen sun luminosity contrast half theme dark-mode light-mode
brightness-up|brightness light display screen sun luminosity contrast increase brighter higher plus up
browser|browser window web internet webpage website tab app
browser-check|browser window web internet webpage website tab check done success confirmed approved verified app
browser-x|browser window web internet webpage website tab close remove delete cancel dismiss close-tab error app
bubble|speech-bubble chat message comment conversation reply talk thought balloon dialog bubble
bubble-text|speech-bubble chat message comment conversation reply talk text lines dialog bubble
bug|bug debug error issue insect beetle problem fix software defect
building-bridge-2|bridge river crossing overpass architecture construction road infrastructure landmark building
building-broadcast-tower|broadcast-tower radio-tower antenna tower transmitter signal broadcast communication building
building-castle|castle fortress palace medieval kingdom royal tower fort building
bulb|bulb lightbulb light idea lamp tip hint creativity innovation
bus|bus public-transport transit transportation vehicle travel coach school-bus
butterfly|butterfly insect nature moth wings spring animal bug garden
cactus|cactus plant desert succulent nature houseplant cacti
calculator|calculator math calculate calculation accounting arithmetic numbers finance
calendar|calendar date schedule event day month planner agenda appointment calender
calendar-event|calendar date schedule event day planner agenda today selected-date appointment
calendar-month|calendar date schedule event day planner agenda month monthly month-view grid appointment
calendar-week|calendar date schedule event day planner agenda week weekly week-view appointment
camera|camera photo photography picture video lens image snapshot
camera-rotate|camera photo photography picture video lens image rotate switch-camera flip front-camera selfie
camera-selfie|camera photo photography picture video lens image selfie front-camera portrait face smartphone
campfire|campfire bonfire fire camping camp flame outdoor wood
candle|candle candlelight flame light wax decoration birthday christmas
cannabis|cannabis marijuana weed hemp cbd leaf drug medical
capsule|capsule pill medicine medication drug pharmacy tablet health pill-shape
capsule-horizontal|capsule pill medicine medication drug pharmacy tablet health pill-shape horizontal
capture|capture screenshot screen-capture crop focus frame scan photo
car|car vehicle automobile auto drive transport travel sedan
car-4wd|4wd 4x4 four-wheel-drive car offroad suv jeep vehicle
car-crane|crane tow-truck truck crane-truck construction lift vehicle tow towing car
car-door|car-door door car vehicle open-door automobile entry auto
car-fan|car-fan fan air-conditioning ac ventilation climate airflow car
car-suv|suv car sport-utility crossover jeep 4x4 automobile vehicle
carambola|carambola starfruit star-fruit fruit tropical food healthy exotic vitamin
caravan|caravan trailer camper rv camping travel vacation vehicle
cardboards|cardboard vr virtual-reality headset goggles google-cardboard glasses metaverse cardboards
cards|cards playing-cards card-game poker casino deck game gambling
caret-down|caret-down caret triangle arrow-down dropdown expand down select chevron
caret-left|caret-left caret triangle arrow-left left back previous chevron
caret-left-right|caret-left-right caret triangle arrows horizontal left-right resize width bidirectional
caret-right|caret-right caret triangle arrow-right right next play forward chevron
caret-up|caret-up caret triangle arrow-up up collapse dropdown chevron
caret-up-down|caret-up-down caret triangle sort sorting select dropdown up-down arrows
carousel-horizontal|carousel slider slideshow gallery horizontal swipe slides images
carousel-vertical|carousel slider slideshow gallery vertical scroll slides stories
cash-banknote|banknote cash money bill payment currency finance pay salary dollar note
category|category categories grid apps menu dashboard tiles shapes layout
category-2|category categories grid apps menu dashboard tiles shapes layout
cell-signal-1|signal cell-signal mobile-signal reception bars network cellular weak low strength phone cell
charging-pile|charging-station ev-charger electric-car charger ev charging plug electricity pile
chart-area|chart graph statistics analytics data report diagram area-chart area trend visualization
chart-area-line|chart graph statistics analytics data report diagram area-chart line-chart area trend visualization line
chart-bubble|chart graph statistics analytics data report diagram bubble-chart bubbles visualization bubble
chart-candle|chart graph statistics analytics data report diagram candlestick stock trading finance market visualization candle
chart-donut|chart graph statistics analytics data report diagram donut-chart doughnut ring pie visualization donut
chart-donut-2|chart graph statistics analytics data report diagram donut-chart doughnut ring pie visualization donut
chart-donut-3|chart graph statistics analytics data report diagram donut-chart doughnut ring pie visualization donut
chart-dots|chart graph statistics analytics data report diagram dots scatter plot points visualization
chart-dots-2|chart graph statistics analytics data report diagram dots scatter plot points visualization
chart-dots-3|chart graph statistics analytics data report diagram dots scatter plot points visualization
chart-funnel|chart graph statistics analytics data report diagram funnel conversion sales-funnel pipeline visualization
chart-grid-dots|chart graph statistics analytics data report diagram grid dots dot-plot matrix visualization
chart-pie|chart graph statistics analytics data report diagram pie-chart pie percentage visualization
chart-pie-2|chart graph statistics analytics data report diagram pie-chart pie percentage visualization
chart-pie-3|chart graph statistics analytics data report diagram pie-chart pie percentage visualization
chart-pie-4|chart graph statistics analytics data report diagram pie-chart pie percentage visualization
chart-treemap|chart graph statistics analytics data report diagram treemap hierarchy blocks visualization
check|check checkmark tick done yes ok confirm success approve correct complete
chef-hat|chef cook cooking kitchen restaurant toque culinary food recipe cuisine hat
cherry|cherries fruit food berry sweet healthy summer dessert cherry
chess|chess-pawn pawn board-game game strategy piece chessboard checkmate play chess
chess-bishop|bishop chess chess-piece piece board-game game strategy play
chess-king|king checkmate crown chess chess-piece piece board-game game strategy play
chess-knight|knight horse chess chess-piece piece board-game game strategy play
chess-queen|queen chess chess-piece piece board-game game strategy play
chess-rook|rook castle tower chess chess-piece piece board-game game strategy play
chevron-down|chevron arrow down expand dropdown open more accordion show caret-down arrow-down direction navigation angle
chevron-right|chevron arrow right next forward more caret-right arrow-right direction navigation angle
chocolate|chocolate-bar candy sweet dessert cocoa snack treat sugar food chocolate
christmas-tree|xmas christmas holiday pine spruce fir evergreen decoration winter festive new-year
circle|round dot shape geometry ellipse ring radio record full-stop circle
circle-arrow-down|arrow down south bottom arrow-circle circle round button direction navigation
circle-arrow-down-left|arrow down-left southwest diagonal arrow-circle circle round button direction navigation down left
circle-arrow-down-right|arrow down-right southeast diagonal arrow-circle circle round button direction navigation down right
circle-arrow-left|arrow left west back previous arrow-circle circle round button direction navigation
circle-arrow-right|arrow right east next forward arrow-circle circle round button direction navigation
circle-arrow-up|arrow up north top arrow-circle circle round button direction navigation
circle-arrow-up-left|arrow up-left northwest diagonal arrow-circle circle round button direction navigation left
circle-arrow-up-right|arrow up-right northeast diagonal arrow-circle circle round button direction navigation right
circle-asterisk|asterisk required mandatory star wildcard symbol footnote circle round
circle-caret-down|caret triangle down south bottom caret-circle circle round button play direction navigation
circle-caret-left|caret triangle left west back previous caret-circle circle round button play direction navigation
circle-caret-right|caret triangle right east next forward caret-circle circle round button play direction navigation
circle-caret-up|caret triangle up north top caret-circle circle round button play direction navigation
circle-check|check done success confirmed approved tick ok verified complete correct checkmark circle
circle-chevron-down|chevron down south bottom chevron-circle circle round button angle direction navigation
circle-chevron-left|chevron left west back previous chevron-circle circle round button angle direction navigation
circle-chevron-right|chevron right east next forward chevron-circle circle round button angle direction navigation
circle-chevron-up|chevron up north top chevron-circle circle round button angle direction navigation
circle-chevrons-down|chevrons double-chevron down south bottom circle round button angles direction navigation
circle-chevrons-left|chevrons double-chevron left west back previous circle round button angles direction navigation
circle-chevrons-right|chevrons double-chevron right east next forward circle round button angles direction navigation
circle-chevrons-up|chevrons double-chevron up north top circle round button angles direction navigation
circle-dot|radio radio-button selected record target bullseye dot point circle round
circle-half-2|contrast dark-mode theme half striped hatched split circle shape
circle-heart|heart love like favorite care health circle round badge
circle-key|key password access login security unlock auth circle round
circle-letter-a|a letter-a letter alphabet character uppercase initial monogram circle round badge
circle-letter-b|b letter-b letter alphabet character uppercase initial monogram circle round badge
circle-letter-c|c letter-c letter alphabet character uppercase initial monogram circle round badge
circle-letter-d|d letter-d letter alphabet character uppercase initial monogram circle round badge
circle-letter-e|e letter-e letter alphabet character uppercase initial monogram circle round badge
circle-letter-f|f letter-f letter alphabet character uppercase initial monogram circle round badge
circle-letter-g|g letter-g letter alphabet character uppercase initial monogram circle round badge
circle-letter-h|h letter-h letter alphabet character uppercase initial monogram circle round badge
circle-letter-i|i letter-i letter alphabet character uppercase initial monogram circle round badge
circle-letter-j|j letter-j letter alphabet character uppercase initial monogram circle round badge
circle-letter-k|k letter-k letter alphabet character uppercase initial monogram circle round badge
circle-letter-l|l letter-l letter alphabet character uppercase initial monogram circle round badge
circle-letter-m|m letter-m letter alphabet character uppercase initial monogram circle round badge
circle-letter-n|n letter-n letter alphabet character uppercase initial monogram circle round badge
circle-letter-o|o letter-o letter alphabet character uppercase initial monogram circle round badge
circle-letter-p|p letter-p letter alphabet character uppercase initial monogram circle round badge
circle-letter-q|q letter-q letter alphabet character uppercase initial monogram circle round badge
circle-letter-r|r letter-r letter alphabet character uppercase initial monogram circle round badge
circle-letter-s|s letter-s letter alphabet character uppercase initial monogram circle round badge
circle-letter-t|t letter-t letter alphabet character uppercase initial monogram circle round badge
circle-letter-u|u letter-u letter alphabet character uppercase initial monogram circle round badge
circle-letter-v|v letter-v letter alphabet character uppercase initial monogram circle round badge
circle-letter-w|w letter-w letter alphabet character uppercase initial monogram circle round badge
circle-letter-x|x letter-x letter alphabet character uppercase initial monogram circle round badge
circle-letter-y|y letter-y letter alphabet character uppercase initial monogram circle round badge
circle-letter-z|z letter-z letter alphabet character uppercase initial monogram circle round badge
circle-minus|minus remove subtract less delete collapse negative circle round button
circle-number-0|0 zero number digit numeral count step circle round badge
circle-number-1|1 one number digit numeral count step circle round badge
circle-number-2|2 two number digit numeral count step circle round badge
circle-number-3|3 three number digit numeral count step circle round badge
circle-number-4|4 four number digit numeral count step circle round badge
circle-number-5|5 five number digit numeral count step circle round badge
circle-number-6|6 six number digit numeral count step circle round badge
circle-number-7|7 seven number digit numeral count step circle round badge
circle-number-8|8 eight number digit numeral count step circle round badge
circle-number-9|9 nine number digit numeral count step circle round badge
circle-pause|pause player media video music audio control button circle
circle-percentage|percent percentage discount sale ratio rate interest tax circle round
circle-play|play start player media video music audio control button circle resume
circle-plus|plus add new create more expand insert circle round button
circle-plus-minus|plus-minus add remove toggle expand collapse difference tolerance circle plus minus
circle-rectangle|circle rectangle shape geometry pill button toggle record
circle-stop|stop end player media video music audio control button circle
circle-triangle|triangle caret shape geometry circle dropdown down warning
circle-x|x close cancel remove delete error clear dismiss circle round button
circles|circles dots group bubbles balls shapes round cluster
click|click tap select cursor pointer mouse touch press interaction
clipboard|clipboard paste copy document task notes checklist board
clipboard-check|check done completed approved tick todo task-done checklist clipboard paste document task notes
clipboard-data|data report analytics chart statistics stats clipboard paste document task notes
clipboard-list|list checklist todo tasks items inventory clipboard paste document task notes
clipboard-plus|plus add new create clipboard paste document task notes
clipboard-smile|smile happy feedback satisfaction survey emoji clipboard paste document task notes
clipboard-text|text notes document report content lines clipboard paste task
clipboard-typography|typography text font content writing report clipboard paste document task notes
clipboard-x|x close remove delete cancel rejected failed clipboard paste document task notes
clock|time watch hour schedule timer clock-face history pending wall-clock minutes clock
clock-2|time watch hour schedule timer clock-face history pending clock
clock-hour-1|1 1-oclock hour clock time watch schedule timer clock-face
clock-hour-10|10 10-oclock hour clock time watch schedule timer clock-face
clock-hour-11|11 11-oclock hour clock time watch schedule timer clock-face
clock-hour-12|12 12-oclock hour clock time watch schedule timer clock-face
clock-hour-2|2 2-oclock hour clock time watch schedule timer clock-face
clock-hour-3|3 3-oclock hour clock time watch schedule timer clock-face
clock-hour-4|4 4-oclock hour clock time watch schedule timer clock-face
clock-hour-5|5 5-oclock hour clock time watch schedule timer clock-face
clock-hour-6|6 6-oclock hour clock time watch schedule timer clock-face
clock-hour-7|7 7-oclock hour clock time watch schedule timer clock-face
clock-hour-8|8 8-oclock hour clock time watch schedule timer clock-face
clock-hour-9|9 9-oclock hour clock time watch schedule timer clock-face
cloud|weather cloudy cloud-storage online server sync internet overcast forecast icloud cloud
cloud-computing|cloud-computing server network hosting data-center saas online infrastructure cloud computing
cloud-data-connection|cloud network connection data server hosting infrastructure api online sync
clover|clover shamrock luck lucky four-leaf st-patricks irish ireland leaf plant
clubs|clubs card-suit playing-cards cards poker casino gambling suit game
code-circle|code brackets programming developer coding circle html badge
code-circle-2|code brackets programming developer coding circle html badge
coin|coin dollar money cash currency payment finance price change token
coin-bitcoin|bitcoin btc crypto cryptocurrency blockchain coin money cash currency payment finance change
coin-euro|euro eur europe coin money cash currency payment finance change
coin-monero|monero xmr crypto cryptocurrency privacy coin money cash currency payment finance change
coin-pound|pound gbp sterling uk british coin money cash currency payment finance change
coin-rupee|rupee inr india indian coin money cash currency payment finance change
coin-taka|taka bdt bangladesh coin money cash currency payment finance change
coin-yen|yen jpy japan japanese coin money cash currency payment finance change
coin-yuan|yuan cny rmb renminbi china chinese coin money cash currency payment finance change
columns-1|one-column single-column layout grid columns page structure full-width
columns-2|two-columns layout grid split columns sidebar structure half
columns-3|three-columns layout grid columns structure sections thirds cards
compass|compass navigation direction explore discover north travel orientation safari
components|components component design-system figma ui-kit library instance symbols blocks
cone|cone 3d shape geometry solid traffic-cone math object
cone-2|cone 3d shape geometry solid inverted math object
confetti|confetti party celebration celebrate party-popper tada congratulations birthday festive
container|container box wrapper div block layout html section frame
contrast|contrast brightness dark-mode theme half-circle accessibility a11y high-contrast photo edit
contrast-2|contrast brightness dark-mode theme accessibility a11y photo edit image
cooker|cooker pot rice-cooker pressure-cooker kitchen cooking stove appliance chef
cookie|cookie biscuit dessert snack sweet bakery cookies browser-cookies consent privacy
cookie-man|cookie gingerbread gingerbread-man biscuit christmas dessert sweet bakery
copy|copy duplicate clone clipboard paste copy-paste files documents
copy-check|check copied done success tick copy duplicate clone clipboard paste
copy-minus|minus remove subtract copy duplicate clone clipboard paste
copy-plus|plus add new create copy duplicate clone clipboard paste
copy-x|x close remove delete cancel copy duplicate clone clipboard paste
copyleft|copyleft license gpl open-source free-software symbol rights legal
copyright|copyright license trademark rights legal intellectual-property c-symbol symbol
creative-commons|creative-commons cc license copyright open attribution legal open-content free creative commons
creative-commons-by|by attribution credit creative-commons cc license copyright open legal creative commons
creative-commons-nc|nc non-commercial noncommercial creative-commons cc license copyright open attribution legal creative commons
creative-commons-nd|nd no-derivatives no-derivs creative-commons cc license copyright open attribution legal creative commons
creative-commons-sa|sa share-alike sharealike creative-commons cc license copyright open attribution legal creative commons
creative-commons-zero|cc0 zero public-domain no-rights-reserved creative-commons cc license copyright open attribution legal creative commons
credit-card|credit-card card payment pay debit-card bank-card checkout purchase billing money visa mastercard credit
crop-1-1|1-1 square 1x1 crop aspect-ratio resize image photo frame trim edit
crop-16-9|16-9 widescreen video landscape 16x9 crop aspect-ratio resize image photo frame trim edit
crop-3-2|3-2 photo 3x2 crop aspect-ratio resize image frame trim edit
crop-5-4|5-4 5x4 crop aspect-ratio resize image photo frame trim edit
crop-7-5|7-5 7x5 crop aspect-ratio resize image photo frame trim edit
crop-landscape|landscape horizontal wide crop aspect-ratio resize image photo frame trim edit
crop-portrait|portrait vertical tall crop aspect-ratio resize image photo frame trim edit
cross|cross christian christianity church religion jesus faith crucifix prayer
crown|crown king queen royal royalty premium vip pro winner leader
cube-unfolded|cube unfolded net unwrapped box 3d packaging template geometry
current-location|current-location my-location gps locate-me crosshair position navigation map target current location
dashboard|dashboard gauge speedometer meter performance speed analytics admin overview
database|database db data storage sql server records table backend disk
decagram|decagram star ten-pointed-star shape geometry polygon badge seal
dental|dental tooth teeth dentist dentistry oral mouth health medical
dental-broken|dental tooth broken-tooth teeth dentist cavity caries toothache medical broken
device-3d-camera|3d-camera depth-camera 3d-scanner scanner lidar sensor camera device hardware 3d
device-airpods|airpods earbuds earphones headphones wireless apple audio music bluetooth device
device-airpods-case|airpods-case airpods earbuds case charging-case apple wireless audio bluetooth device
device-airtag|airtag tracker tag find-my locate apple bluetooth lost-item gps device
device-cctv|cctv security-camera surveillance camera monitoring video security cam device
device-desktop|desktop monitor computer screen pc display workstation device imac
device-floppy|floppy floppy-disk save disk diskette storage file retro device
device-gamepad|gamepad controller game-controller gaming joystick joypad console play video-game device
device-gamepad-2|gamepad controller game-controller gaming joystick joypad console play video-game device
device-gamepad-3|gamepad controller game-controller gaming joystick d-pad console play video-game device
device-heart-monitor|heart-monitor ecg ekg heart-rate pulse vital-signs hospital medical health device heart monitor
device-imac|imac mac apple computer desktop monitor all-in-one screen pc device
device-ipad|ipad tablet apple ios mobile device portrait touchscreen
device-ipad-horizontal|ipad tablet apple ios mobile landscape horizontal device touchscreen
device-mobile|phone smartphone iphone android cellphone cell-phone mobile-phone handset device app mobile
device-mobile-charging|charging charge battery phone smartphone iphone power wireless-charging cable device mobile
device-mobile-rotated|landscape rotate horizontal phone smartphone iphone orientation cellphone device mobile rotated
device-remote|remote-control remote tv television controller channel clicker home device
device-screen|screen display monitor broken-screen cracked damaged repair defect device
device-sd-card|sd-card memory-card microsd storage flash camera memory data card device sd
device-sim|sim-card sim esim mobile carrier network phone card cellular device
device-sim-1|sim-card sim sim-1 dual-sim first mobile carrier phone cellular device
device-sim-2|sim-card sim sim-2 dual-sim second mobile carrier phone cellular device
device-sim-3|sim-card sim sim-3 third mobile carrier phone cellular device
device-speaker|speaker loudspeaker audio sound music stereo hifi subwoofer volume device
device-tablet|tablet ipad android touchscreen e-reader kindle portable mobile device
device-tv|tv television smart-tv screen display monitor video movie streaming device
device-tv-old|tv television old-tv retro vintage crt antenna broadcast video screen device old
device-unknown|unknown-device unrecognized unidentified question help missing device hardware undefined
device-usb|usb usb-stick flash-drive pendrive thumb-drive memory-stick storage port plug connector
device-vision-pro|apple-vision-pro vision-pro vr ar headset mixed-reality virtual-reality augmented-reality goggles apple spatial-computing
device-watch|smartwatch watch wristwatch apple-watch wearable fitness-tracker time clock device
dialpad|dialpad keypad numpad dial phone call numbers keyboard pin-code telephone
diamond|diamond gem jewel jewelry jewellery premium luxury crystal vip valuable
diamonds|diamonds card-suit playing-cards poker casino cards suit gambling game
dice|dice die game board-game random roll gambling chance luck casino
dice-1|dice die one number-1 game board-game random roll gambling chance
dice-2|dice die two number-2 game board-game random roll gambling chance
dice-3|dice die three number-3 game board-game random roll gambling chance
dice-4|dice die four number-4 game board-game random roll gambling chance
dice-5|dice die five number-5 game board-game random roll gambling chance
dice-6|dice die six number-6 game board-game random roll gambling chance
direction-arrows|direction arrows navigation move pan dpad four-way up-down-left-right controls orientation
direction-sign|direction-sign signpost road-sign navigation route turn way traffic-sign guide direction sign
directions|directions signpost navigation route way travel map guide crossroads
disc|cd dvd disc disk compact-disc album music media optical vinyl
discount|discount sale percent percentage promo coupon deal offer price-tag reduction
door-hanger|door-hanger do-not-disturb hotel room-service sign privacy hospitality tag door hanger
dots|dots more ellipsis meatballs menu options overflow three-dots horizontal actions
dots-circle-horizontal|more options ellipsis meatballs menu dots overflow three-dots actions circle horizontal
dots-vertical|kebab more menu options ellipsis vertical three-dots overflow actions more-vert dots
download|download save arrow-down import get receive transfer fetch tray
drop-circle|drop droplet water liquid rain circle ink oil color
droplet|droplet drop water liquid rain blood ink color fill humidity
droplet-half|droplet drop half contrast color fill opacity ink liquid water
droplet-half-2|droplet drop half contrast color fill opacity ink liquid water
droplets|droplets drops water rain liquid humidity moisture splash wet drip
dual-screen|dual-screen two-monitors multi-monitor second-screen display monitor split-screen extend multitasking screen
dumpling|dumpling dim-sum gyoza chinese-food asian-food food dish pierogi momo steamed
e-passport|e-passport passport biometric-passport travel id identity document border immigration electronic
ease-in-control-point|ease-in easing bezier control-point animation curve motion timing-function handle ease in control point
ease-in-out-control-points|ease-in-out easing bezier control-points animation curve motion timing-function handles ease out control points
ease-out-control-point|ease-out easing bezier control-point animation curve motion timing-function handle ease out control point
edit|edit pencil write modify change update rename compose pen draw
egg|egg food breakfast easter chicken protein cooking oval
egg-cracked|egg cracked broken hatch easter breakfast food shell
egg-fried|fried-egg egg breakfast sunny-side-up cooking frying-pan food brunch fried
elevator|elevator lift floor building up-down hotel accessibility stairs-alternative
email-stamp|postage-stamp stamp mail email letter postmark post envelope postal
empathize|empathize empathy care support understanding compassion people listen mental-health
engine|engine motor car automotive check-engine vehicle mechanic repair warning-light
escalator|escalator moving-stairs stairs mall airport metro subway public-transport station
escalator-down|escalator escalator-down moving-stairs down stairs mall airport metro descend
escalator-up|escalator escalator-up moving-stairs up stairs mall airport metro ascend
exchange|exchange swap currency-exchange trade convert transfer switch arrows money
exclamation-circle|exclamation alert warning error info attention important circle notice caution
explicit|explicit nsfw adult mature 18-plus parental-advisory content-warning rating
exposure|exposure brightness contrast camera photo photography light adjustment ev
external-link|external-link open-in-new new-tab new-window link launch redirect outbound arrow url external
eye|eye view visibility show see preview visible watch vision password-show
eye-table|eye-chart snellen eye-test vision-test optometry ophthalmology eyesight optician medical eye table
eyeglass|glasses eyeglasses spectacles optician vision reading eyewear nerd optics
eyeglass-2|glasses eyeglasses spectacles optician vision reading eyewear nerd optics
face-mask|face-mask mask covid coronavirus virus protection surgical-mask pandemic medical hygiene face
favicon|favicon site-icon browser-tab website web tab icon bookmark brand
feather|feather quill light lightweight bird write plume writing
fence|fence barrier garden yard boundary farm wooden-fence enclosure property
ferry|ferry boat ship cruise sea ocean travel transport port sailing
fidget-spinner|fidget-spinner spinner toy spin loading loader stress-relief rotate fidget
file|file document page paper doc sheet blank new-file draft
file-alert|alert warning error attention document file caution problem exclamation
file-analytics|analytics report chart statistics stats data document dashboard metrics graph file
file-arrow-left|import move document file arrow-left back previous incoming transfer arrow left
file-arrow-right|export move document file arrow-right next outgoing transfer send arrow right
file-barcode|barcode qr-code ticket scan label document file product inventory
file-chart|chart report graph analytics statistics data document pie-chart metrics file
file-check|file-check done approved verified confirmed complete document checkmark tick success file check
file-code|code source-code programming script developer html document file coding
file-code-2|code source-code programming script developer html brackets document coding file
file-cv|cv resume curriculum-vitae job career application profile hiring recruitment document
file-delta|delta difference change version document file math greek diff
file-description|description document text details notes article content report page lines file
file-diff|diff difference compare changes version revision patch document file code-review
file-digit|binary digits numbers bits exe executable data document file code digit
file-dollar|document page paper money price payment cost doc sheet currency usd finance file dollar
file-dots|more options ellipsis menu loading document file pending actions dots
file-download|download save arrow-down export document file get receive
file-euro|euro invoice bill money finance payment eur document price receipt file
file-excel|excel spreadsheet xls xlsx microsoft office table sheet document data
file-function|function formula math fx document file calculation code script
file-horizontal|landscape horizontal document file page paper orientation sheet
file-info|info information details about properties document file help metadata
file-invoice|invoice bill receipt payment accounting billing statement finance document order file
file-lambda|lambda function serverless aws-lambda code math greek document file
file-minus|remove delete subtract minus document file less reduce
file-music|audio music sound song mp3 wav track document file media
file-neutral|neutral emotion face indifferent document file feedback okay meh
file-pencil|edit pencil write modify document file compose update draft rename
file-percent|percent percentage discount tax statistics interest document file rate
file-phone|phone call contact phone-book directory document file mobile telephone
file-plus|add new create new-file document file plus insert blank
file-power|power energy battery electricity document file on-off startup
file-rss|rss feed news subscribe podcast blog document file xml
file-sad|sad unhappy emotion negative face document file feedback error
file-scissors|cut scissors trim split clip document file cutting office
file-settings|settings config configuration preferences gear options document file setup
file-signal|signal wifi wireless connection online sync cloud document file
file-smile|smile happy emotion positive face document file feedback joy
file-spreadsheet|spreadsheet excel sheet table csv xls google-sheets document data grid file
file-star|document page paper favorite favourite bookmark rating doc sheet featured starred file star
file-text|text document txt doc article page notes file content paper
file-time|time clock history recent schedule deadline document file timestamp pending
file-typography|typography font text type letter document file ttf otf woff
file-unknown|unknown question help unrecognized missing unsupported document file undefined
file-upload|upload arrow-up import send attach document file share cloud
file-vector|vector svg eps ai illustration graphic bezier document file design
file-word|word microsoft-word doc docx text-document office writing document file
file-x|delete remove close cancel error discard document file trash
files|files documents multiple copy duplicate pages stack papers collection
filter|filter funnel filtering sort refine narrow search-options query conditions
filters|filters effects photo-filters instagram color blend overlay editing image
fish-bone|fish-bone skeleton bones leftovers cat-food fish seafood dead ishikawa bone
flag|flag report banner milestone mark country goal nation finish
flag-2|flag report banner milestone mark country goal finish
flag-3|flag pennant banner report milestone mark goal triangle
flame|flame fire hot burn trending popular heat lit streak campfire
flare|flare lens-flare sun sunlight shine bright glare light photo solar-flare
flask|flask lab laboratory chemistry science experiment beta test potion beaker
flask-2|flask lab laboratory chemistry science experiment beta test potion beaker
flip-flops|flip-flops sandals slippers beach summer vacation holiday footwear shoes flip flops
flower|flower blossom bloom plant garden rose spring nature floral daisy
folder|folder directory dir files archive project category organize storage
folder-open|folder-open open-folder directory open browse files explore expand dir
folder-root|folder root root-directory home base top-level directory tree dir
folders|folders directories multiple-folders files copy duplicate collection archive dir
footsteps|footsteps footprints steps walk walking pedometer track trail fitness path
forbid|forbid forbidden prohibited not-allowed no-entry ban block restricted denied stop
forbid-2|forbid forbidden prohibited not-allowed no-entry ban block restricted denied stop
fountain|fountain park water city plaza public decoration spring garden
free-rights|free-rights copyright-free royalty-free public-domain creative-commons license free rights
freeze-column|freeze-column freeze-pane lock-column pin-column spreadsheet excel table sticky column
freeze-row|freeze-row freeze-pane lock-row pin-row spreadsheet excel table sticky header-row
freeze-row-column|freeze-panes freeze lock pin row column spreadsheet excel table sticky
fridge|fridge refrigerator freezer kitchen appliance cold food cooler home
frustum|frustum truncated-cone cone 3d geometry shape solid
function|function fx formula math f-of-x calculus graph equation programming
garden-cart|wheelbarrow garden-cart garden gardening construction cart yard barrow dirt
gas-station|gas-station petrol-station fuel gas petrol refuel pump diesel car filling-station station
gauge|gauge speedometer dashboard performance meter speed measure dial metrics kpi
gender-agender|agender genderless gender non-binary identity lgbt lgbtq symbol
ghost|ghost halloween spooky spirit phantom boo horror haunted scary pacman
ghost-2|ghost halloween spooky spirit phantom boo horror haunted scary
ghost-3|ghost halloween spooky spirit phantom boo horror haunted scary
gift|gift present gift-box birthday surprise reward bonus christmas celebration giveaway
gift-card|gift-card voucher coupon giftcard present store-credit prepaid-card shopping reward gift card
glass|glass wine-glass wine drink goblet bar alcohol party cheers
glass-full|wine-glass glass wine red-wine drink bar alcohol party cheers full
globe|globe world earth planet international global language geography travel map
golf|golf golf-course flag hole putt sport club green
gps|gps navigation location satellite satnav compass direction positioning map tracking
graph|chart line-chart analytics statistics stats report trend data diagram plot graph
grid-pattern|grid pattern mesh net table lines background layout
guitar-pick|guitar-pick plectrum guitar music instrument rock band pick
hanger-2|hanger coat-hanger clothes clothing wardrobe closet fashion apparel cloakroom
headphones|headphones headset earphones audio music sound listen podcast
headset|headset headphones microphone support customer-service call-center help-desk audio gaming
heart|heart love like favorite favourite wishlist valentine emotion health
heart-broken|heartbreak broken-heart love sad breakup divorce dislike emotion heart broken
helicopter|helicopter chopper aircraft rotorcraft fly aviation transport travel
helicopter-landing|helipad helicopter landing heliport h aviation aircraft chopper pad
help|help question support faq info question-mark assistance unknown
help-circle|help question support faq question-mark circle info assistance unknown
help-hexagon|help question support faq question-mark hexagon info assistance
help-octagon|help question support faq question-mark octagon info assistance
help-square|help question support faq question-mark square info box assistance
help-square-rounded|help question support faq question-mark square-rounded squircle info assistance rounded
help-triangle|help question support faq question-mark triangle info warning
hexagon|hexagon shape polygon six-sided geometry honeycomb figure
hexagon-asterisk|asterisk hexagon required mandatory star symbol important wildcard footnote
hexagon-letter-a|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-b|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-c|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-d|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-e|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-f|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-g|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-h|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-i|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-j|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-k|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-l|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-m|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-n|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-o|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-p|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-q|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-r|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-s|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-t|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-u|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-v|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-w|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-x|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-y|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-letter-z|letter character alphabet hexagon polygon badge initial uppercase capital text typography
hexagon-minus|hexagon minus remove subtract delete polygon shape
hexagon-number-0|number digit numeral hexagon polygon badge count zero step counter
hexagon-number-1|number digit numeral hexagon polygon badge count one step counter
hexagon-number-2|number digit numeral hexagon polygon badge count two step counter
hexagon-number-3|number digit numeral hexagon polygon badge count three step counter
hexagon-number-4|number digit numeral hexagon polygon badge count four step counter
hexagon-number-5|number digit numeral hexagon polygon badge count five step counter
hexagon-number-6|number digit numeral hexagon polygon badge count six step counter
hexagon-number-7|number digit numeral hexagon polygon badge count seven step counter
hexagon-number-8|number digit numeral hexagon polygon badge count eight step counter
hexagon-number-9|number digit numeral hexagon polygon badge count nine step counter
hexagon-plus|hexagon plus add new create polygon shape
hexagonal-pyramid|pyramid hexagonal 3d shape geometry solid polyhedron math object
highlight|highlight highlighter marker pen text-editor emphasize mark annotate typography
home|home house homepage main start dashboard building residence real-estate
home-2|home house homepage main start dashboard building residence real-estate
horseshoe|horseshoe luck lucky horse good-luck charm fortune
hospital|hospital medical clinic health healthcare emergency building doctor
hospital-circle|hospital medical clinic health healthcare emergency sign h circle
hotel-service|bell service-bell hotel reception concierge front-desk hospitality call service
hourglass|hourglass sand-timer timer time wait loading countdown deadline
hourglass-empty|hourglass sand-timer timer time empty expired timeout ended
hourglass-high|hourglass sand-timer timer time start full beginning wait high
hourglass-low|hourglass sand-timer timer time almost-done running-out ending wait low
icons|icons icon-set shapes symbols design graphics assets library
id|id id-card identity identification card personal-details profile license
id-badge|id-badge badge employee identity identification pass lanyard name-tag access-card id
inbox|inbox mail email tray messages received incoming mailbox
info-circle|info information about details help tip i circle notice
info-hexagon|info information about details help tip i hexagon notice
info-octagon|info information about details help tip i octagon notice
info-square|info information about details help tip i square notice
info-square-rounded|info information about details help tip i square-rounded squircle notice square rounded
info-triangle|info information warning alert notice details caution triangle
inner-shadow-bottom|shadow inner-shadow shade shading effect circle sphere design light bottom down south inset inner
inner-shadow-bottom-left|shadow inner-shadow shade shading effect circle sphere design light bottom-left south-west corner inset inner bottom left
inner-shadow-bottom-right|shadow inner-shadow shade shading effect circle sphere design light bottom-right south-east corner inset inner bottom right
inner-shadow-left|shadow inner-shadow shade shading effect circle sphere design light left west inset inner
inner-shadow-right|shadow inner-shadow shade shading effect circle sphere design light right east inset inner
inner-shadow-top|shadow inner-shadow shade shading effect circle sphere design light top up north inset inner
inner-shadow-top-left|shadow inner-shadow shade shading effect circle sphere design light top-left north-west corner inset inner top left
inner-shadow-top-right|shadow inner-shadow shade shading effect circle sphere design light top-right north-east corner inset inner top right
ironing|iron ironing laundry clothes garment care-label wrinkle press steam housework
ironing-1|iron ironing laundry clothes garment care-label wrinkle low-heat low-temperature one-dot synthetic
ironing-2|iron ironing laundry clothes garment care-label wrinkle medium-heat medium-temperature two-dots wool silk
ironing-3|iron ironing laundry clothes garment care-label wrinkle high-heat high-temperature three-dots cotton linen
ironing-steam|iron ironing laundry clothes garment care-label wrinkle steam steamer steam-iron
irregular-polyhedron|polyhedron irregular 3d shape geometry solid polygon math object
jetpack|jetpack rocket fly flight sci-fi future space transport
jewish-star|star-of-david magen-david jewish judaism israel religion hexagram star
key|key password login access authentication unlock security credential api-key
keyboard|keyboard typing input keys computer hardware device type
keyframe|keyframe animation timeline motion diamond video-editing frame after-effects tween
keyframe-align-center|keyframe animation timeline motion diamond video-editing frame align center middle
keyframe-align-horizontal|keyframe animation timeline motion diamond video-editing frame align horizontal
keyframe-align-vertical|keyframe animation timeline motion diamond video-editing frame align vertical
keyframes|keyframes keyframe animation timeline motion diamond video-editing frame sequence after-effects
label|label tag badge sticker price-tag category marker
label-important|label tag important priority badge marker flag highlight
lasso-polygon|lasso polygonal-lasso polygon select selection tool photoshop freeform
laurel-wreath|laurel wreath award winner victory achievement prize champion honor
laurel-wreath-1|laurel wreath first-place 1st winner award victory gold champion ranking
laurel-wreath-2|laurel wreath second-place 2nd runner-up award silver ranking
laurel-wreath-3|laurel wreath third-place 3rd award bronze ranking podium
layers-difference|layers difference exclude boolean pathfinder overlap shape vector design
layers-union|layers union merge combine unite boolean pathfinder shape vector design
layout|layout grid template ui wireframe page structure masonry
layout-2|layout grid template ui wireframe tiles page structure masonry
layout-align-bottom|align-bottom align bottom alignment layout position design
layout-align-center|align-center align center horizontal-center alignment layout position design
layout-align-left|align-left align left alignment layout position design
layout-align-middle|align-middle align middle vertical-center alignment layout position design
layout-align-right|align-right align right alignment layout position design
layout-align-top|align-top align top alignment layout position design
layout-board|board layout grid dashboard tiles template ui
layout-board-split|board split layout grid dashboard tiles template ui
layout-bottombar|bottom-bar footer tab-bar layout ui panel dock bottombar
layout-bottombar-collapse|bottom-bar footer collapse hide panel layout ui bottombar
layout-bottombar-expand|bottom-bar footer expand show panel layout ui bottombar
layout-bottombar-inactive|bottom-bar footer panel layout ui inactive disabled
layout-cards|cards card-view layout grid ui tiles
layout-collage|collage layout grid photo-grid masonry gallery ui
layout-columns|columns two-columns split-view layout grid ui
layout-dashboard|dashboard layout grid admin panel overview widgets ui
layout-distribute-horizontal|distribute distribute-horizontal spacing align layout design horizontal
layout-distribute-vertical|distribute distribute-vertical spacing align layout design vertical
layout-grid|grid layout apps tiles gallery thumbnails grid-view ui
layout-kanban|kanban board columns tasks project-management trello agile layout
layout-list|list list-view layout rows items ui
layout-navbar|navbar header top-bar navigation menu-bar layout ui
layout-navbar-collapse|navbar header top-bar collapse hide navigation layout ui
layout-navbar-expand|navbar header top-bar expand show navigation layout ui
layout-navbar-inactive|navbar header top-bar navigation layout ui inactive disabled
layout-rows|rows layout split horizontal grid ui
layout-sidebar|sidebar side-panel drawer left layout ui navigation
layout-sidebar-inactive|sidebar side-panel drawer layout ui navigation inactive disabled
layout-sidebar-left-collapse|sidebar collapse hide close drawer side-panel left layout ui
layout-sidebar-left-expand|sidebar expand show open drawer side-panel left layout ui
layout-sidebar-right|sidebar side-panel drawer right layout ui navigation
layout-sidebar-right-collapse|sidebar collapse hide close drawer side-panel right layout ui
layout-sidebar-right-expand|sidebar expand show open drawer side-panel right layout ui
layout-sidebar-right-inactive|sidebar side-panel drawer right layout ui inactive disabled
leaf|leaf nature plant eco green ecology environment organic vegan
lego|lego toy brick block building-block play kids minifigure
lemon-2|lemon lime citrus fruit food vitamin sour
lens-concave|lens concave diverging optics physics glass light refraction
lens-convex|lens convex converging optics physics glass light refraction magnifying
library|library books bookshelf shelf archive collection reading knowledge
library-photo|photo-library gallery album photos pictures images collection library
library-plus|library books bookshelf collection add new create plus
lifebuoy|lifebuoy life-ring lifesaver help support rescue safety assistance
link|link url hyperlink chain anchor connection href attach
list|list bullet-list unordered-list bullets items menu text-editor
list-check|checklist todo to-do tasks list check done completed
list-details|list details list-view items rows thumbnails menu
live-photo|live-photo live photo camera motion picture image capture
live-view|live-view live camera viewfinder preview streaming focus view
location|location navigation gps arrow pointer direction map compass position
lock|lock padlock locked security secure password private protected
lock-square|lock padlock locked secure private protected square
lock-square-rounded|lock padlock locked secure private protected square-rounded squircle square rounded
lungs|lungs breathe breathing respiratory anatomy organ medical health
macro|macro close-up camera photo photography flower lens focus
magnet|magnet magnetic attract attraction physics pull snap
mail|mail email envelope message inbox letter e-mail contact
mail-opened|mail email envelope opened read open-mail message e-mail
man|man male boy guy gender person restroom toilet men
manual-gearbox|gearbox manual-transmission stick-shift gear transmission car vehicle shifter manual
map|map navigation location travel geography directions atlas
map-east|map east compass direction east-arrow navigation cardinal
map-north|map north compass direction north-arrow navigation cardinal
map-pin|pin marker location place gps map point poi destination
map-pins|pins markers locations places multiple map navigation destinations
map-route|route path directions trip itinerary navigation map journey
map-west|map west compass direction west-arrow navigation cardinal
markdown|md markup text-format formatting syntax readme document writing markdown
mask|layer-mask clipping masking design photoshop edit layer image-editing mask
medical-cross|health hospital first-aid medicine healthcare doctor emergency pharmacy plus medical cross
medical-cross-circle|health hospital first-aid medicine healthcare doctor emergency badge round
meeple|board-game game-piece pawn player token tabletop figure person meeple
melon|watermelon fruit summer slice sweet juicy food healthy
menu-2|hamburger hamburger-menu burger bars navigation nav lines sidebar toggle menu
mesh|wireframe 3d grid polygon lattice net model topology mesh
message|chat comment speech-bubble conversation sms text-message reply communication dm messaging feedback inbox message
message-2|chat comment speech-bubble conversation sms text-message reply communication dm messaging feedback lines message
message-chatbot|chatbot bot robot assistant ai support chat auto-reply speech-bubble virtual-assistant customer-service message
message-circle|chat comment speech-bubble round conversation sms reply communication dm messaging bubble whatsapp message circle
message-dots|chat typing ellipsis speech-bubble comment conversation more waiting writing pending message dots
message-forward|forward send share chat speech-bubble arrow-right redirect email mail reply message
message-language|translate translation language chat multilingual i18n localization speech-bubble foreign message
message-reply|reply respond answer chat comment speech-bubble feedback response conversation
message-report|report flag abuse spam warning chat comment speech-bubble feedback complaint moderation message
messages|chat conversation comments discussion dialogue thread speech-bubbles forum group-chat communication messages
meteor|shooting-star comet asteroid space astronomy falling-star cosmos meteor
michelin-star|michelin restaurant guide award fine-dining gourmet rating chef star
mickey|mouse cartoon disney ears character kids animation mickey
microphone|mic record voice audio sound speak podcast recording dictation input microphone
microscope|science laboratory lab biology research experiment magnify microbiology chemistry
microwave|oven kitchen appliance cooking heat reheat food microwave
military-rank|rank chevron army stripes insignia soldier sergeant badge military
milk|dairy drink bottle carton breakfast beverage cow food milk
mood-angry|angry mad rage furious upset emoji smiley face emotion feeling reaction mood
mood-annoyed|annoyed irritated upset frustrated unhappy emoji smiley face emotion feeling reaction mood
mood-annoyed-2|annoyed irritated upset frustrated unhappy emoji smiley face emotion feeling reaction mood
mood-confused|confused puzzled uncertain unsure emoji smiley face emotion feeling reaction mood
mood-crazy-happy|excited ecstatic laughing joy delighted emoji smiley face emotion feeling reaction mood crazy happy
mood-empty|blank expressionless neutral meh no-mood emoji smiley face emotion feeling reaction mood empty
mood-happy|happy smile joy glad cheerful grin emoji smiley face emotion feeling reaction mood
mood-kid|kid child baby children young emoji smiley face emotion feeling reaction mood
mood-look-down|look-down looking-down sad shy downcast eyes emoji smiley face emotion feeling reaction
mood-look-left|look-left looking-left side-eye eyes glance emoji smiley face emotion feeling reaction mood look left
mood-look-right|look-right looking-right side-eye eyes glance emoji smiley face emotion feeling reaction mood look right
mood-look-up|look-up looking-up eye-roll thinking eyes emoji smiley face emotion feeling reaction
mood-nervous|nervous anxious stressed worried tense emoji smiley face emotion feeling reaction mood
mood-neutral|neutral meh indifferent straight-face okay emoji smiley face emotion feeling reaction mood
mood-sad|sad unhappy frown upset down emoji smiley face emotion feeling reaction mood
mood-sad-2|sad unhappy frown upset down emoji smiley face emotion feeling reaction mood
mood-sad-dizzy|dizzy sad dead knocked-out unhappy emoji smiley face emotion feeling reaction mood
mood-sad-squint|sad squint unhappy frown pain emoji smiley face emotion feeling reaction mood
mood-sick|sick ill unwell nausea disease emoji smiley face emotion feeling reaction mood
mood-silence|silence quiet mute shush zipped secret emoji smiley face emotion feeling reaction mood
mood-sing|singing song music karaoke melody emoji smiley face emotion feeling reaction mood sing
mood-smile|smile happy smiling glad positive emoji smiley face emotion feeling reaction mood
mood-smile-beam|beaming grin happy smile big-smile emoji smiley face emotion feeling reaction mood beam
mood-smile-dizzy|dizzy happy smile giddy silly emoji smiley face emotion feeling reaction mood
mood-surprised|surprised shocked wow astonished amazed emoji smiley face emotion feeling reaction mood
mood-tongue|tongue playful silly cheeky tease emoji smiley face emotion feeling reaction mood
mood-tongue-wink|tongue wink playful silly joke cheeky emoji smiley face emotion feeling reaction mood
mood-tongue-wink-2|tongue wink playful silly joke cheeky emoji smiley face emotion feeling reaction mood
mood-unamused|unamused bored annoyed unimpressed meh emoji smiley face emotion feeling reaction mood
mood-wink|wink playful flirt joke smile emoji smiley face emotion feeling reaction mood
mood-wink-2|wink playful flirt joke smile emoji smiley face emotion feeling reaction mood
mood-wrrr|disgusted grumpy angry annoyed grr emoji smiley face emotion feeling reaction mood wrrr
mood-xd|laughing lol funny joke xd laugh emoji smiley face emotion feeling reaction mood
moon|night dark-mode dark theme crescent sleep lunar evening moon
motorbike|motorcycle bike scooter ride vehicle transport biker motorbike
mountain|mountains peak hill landscape hiking climbing nature outdoor terrain mountain
mouse|computer-mouse pointer click cursor peripheral device scroll mouse
mouse-2|computer-mouse pointer click cursor peripheral device scroll mouse
moustache|mustache facial-hair beard man gentleman movember hipster moustache
movie|film video cinema movies clapperboard filmstrip theater media movie
mug|coffee cup tea drink hot-drink beverage cafe mug-hot mug
mushroom|fungus fungi champignon vegetable food forest toadstool mushroom
navigation|gps arrow direction location cursor compass route map pointer send current-location near-me travel navigation
needle|sewing pin tailor craft stitch sew injection needle
nfc|contactless tap payment near-field-communication rfid wireless card nfc
no-copyright|copyright-free public-domain copyleft license rights cc0 creative-commons no copyright
no-creative-commons|creative-commons cc license copyright rights restricted no-cc all-rights-reserved proprietary no creative commons
no-derivatives|creative-commons cc nd license copyright rights no-modifications no-adaptations by-nd no derivatives
noise-reduction|denoise noise-cancelling audio filter photo-editing clean grain anc noise reduction
notes|notepad memo document list text to-do writing page notes
nurse|nurse-cap medical health hospital healthcare doctor caregiver hat nurse
nut|hex-nut bolt screw hardware fastener mechanic hexagon tool
octagon|shape polygon stop-sign eight-sided geometry figure octagonal 8-sides outline octagon
octagon-minus|stop remove minus shape polygon octagon delete blocked
octagon-plus|add plus shape polygon octagon new create
olympic-torch|torch flame fire olympics olympic-games sport champion relay
opacity|opacity transparency alpha transparent fade overlap layers design blend
outbound|outbound-link external arrow-up-right export outgoing exit circle outbound
oval|ellipse shape oval-horizontal egg geometry figure elliptical round outline oval
oval-vertical|ellipse shape egg vertical geometry figure elliptical round outline oval
package|box parcel delivery shipping product cube container 3d package
pacman|pac-man game arcade retro ghost video-game pie-chart pacman
paint|paint-roller roller painting decorate wall brush color colour paint
palette|color colour palette-colors paint art painter theme swatch palette
panorama-horizontal|panorama wide photo landscape image 360 panoramic horizontal
panorama-vertical|panorama tall photo image portrait panoramic vertical-panorama image-format vertical
parking|parking-lot car park sign p vehicle garage parking
parking-circle|parking-lot car park sign p vehicle round badge parking
paw|pet animal dog cat footprint paw-print vet paw
peace|peace-sign pacifism no-war love hippie symbol harmony peace
pencil|edit write draw modify pen compose update change rename sketch annotate pencil
pencil-cancel|edit write draw modify pen compose cancelled stop abort blocked forbidden update change
pencil-pin|edit write draw modify pen compose pinned location map-pin marker update change
pencil-spark|edit write draw modify pen compose update change rename sketch annotate pencil spark sparkle magic shine
pennant|flag banner pennon sport triangle-flag marker pennants bunting flagpole pennant
pennant-2|flag banner pennon sport triangle-flag marker pennants bunting flagpole pennant
pentagon|shape polygon five-sided geometry figure pentagonal 5-sides polygon-shape outline pentagon
pentagon-number-0|zero number digit pentagon shape badge numeral count
pentagon-number-1|one number digit pentagon shape badge numeral count
pentagon-number-2|two number digit pentagon shape badge numeral count
pentagon-number-3|three number digit pentagon shape badge numeral count
pentagon-number-4|four number digit pentagon shape badge numeral count
pentagon-number-5|five number digit pentagon shape badge numeral count
pentagon-number-6|six number digit pentagon shape badge numeral count
pentagon-number-7|seven number digit pentagon shape badge numeral count
pentagon-number-8|eight number digit pentagon shape badge numeral count
pentagon-number-9|nine number digit pentagon shape badge numeral count
pentagon-x|close remove delete cancel shape polygon clear five-sided geometry
perspective|3d perspective-transform skew distort depth transform design perspective
phone|call telephone contact dial mobile handset ring support hotline phone
phone-call|calling call ringing telephone contact dial handset sound active-call phone
phone-calling|calling call in-progress dialing telephone contact handset active-call phone
phone-check|call-accepted call telephone contact dial mobile handset done success confirmed approved verified tick phone check
phone-x|missed-call declined call telephone contact dial mobile handset close delete remove cancel clear phone
photo|image picture gallery img photography media thumbnail landscape jpg png wallpaper photo
photo-circle|image picture round gallery img media thumbnail avatar circle-image photo
photo-compare|image picture photography before after comparison split slider editing
photo-hexagon|image picture hexagon gallery img media thumbnail shape nft
photo-pentagon|image picture pentagon gallery img media thumbnail shape photo
photo-square-rounded|image picture rounded squircle gallery img media thumbnail
piano|keyboard music instrument keys musician play synthesizer
picture-in-picture|pip floating-video mini-player overlay video window popout picture in
picture-in-picture-top|pip floating-video mini-player overlay corner top video window popout picture in
pig|animal farm pork piggy swine hog piglet pigs livestock farm-animal pig
pill|medicine capsule drug pharmacy medication tablet vitamin health pill
pillow|cushion sleep bed rest bedroom pillowcase comfort pillow
pills|medicine capsules drugs pharmacy medication tablets vitamins health pills
pin|pushpin thumbtack tack pinned attach sticky keep bookmark noticeboard pin
pinned|pin pushpin thumbtack tack sticky attach keep fixed noticeboard corkboard pinned
pizza|pizza-slice slice food fast-food italian cheese pepperoni restaurant meal delivery pizza
plane|airplane aeroplane flight aircraft travel airport trip fly jet airplane-mode plane
plane-arrival|landing arrivals arrival airplane flight airport land travel aircraft plane
plane-departure|takeoff take-off departures departure airplane flight airport travel aircraft plane
plane-tilt|airplane flight takeoff aircraft travel fly jet airport plane tilt
play-card|playing-card cards card-game poker casino deck spades hearts diamonds clubs solitaire
play-card-1|playing-card card one 1 ace poker casino deck card-game cards
play-card-10|playing-card card ten 10 number poker casino deck card-game cards
play-card-2|playing-card card two 2 number poker casino deck card-game cards
play-card-3|playing-card card three 3 number poker casino deck card-game cards
play-card-4|playing-card card four 4 number poker casino deck card-game cards
play-card-5|playing-card card five 5 number poker casino deck card-game cards
play-card-6|playing-card card six 6 number poker casino deck card-game cards
play-card-7|playing-card card seven 7 number poker casino deck card-game cards
play-card-8|playing-card card eight 8 number poker casino deck card-game cards
play-card-9|playing-card card nine 9 number poker casino deck card-game cards
play-card-a|playing-card card ace a poker casino deck card-game cards blackjack
play-card-j|playing-card card jack j face-card poker casino deck card-game cards
play-card-k|playing-card card king k face-card crown poker casino deck card-game cards
play-card-q|playing-card card queen q face-card crown poker casino deck card-game cards
play-card-star|playing-card card joker wild-card star poker casino deck card-game bonus
player-eject|eject media cd dvd disk unmount open button controls player
player-pause|pause media audio video music hold controls button player
player-play|play start run media video audio music resume triangle controls button player
player-record|record rec recording circle dot media video audio live capture controls player
player-skip-back|skip-back previous prev back rewind beginning media music video controls player skip
player-skip-forward|skip-forward next skip forward end media music video controls player
player-stop|stop square halt end media music video audio controls button player
player-track-next|next next-track skip fast-forward forward media music audio controls player track
player-track-prev|previous prev previous-track rewind back media music audio controls player track
playlist|queue music songs tracks list library album spotify audio media playlist
playstation-circle|playstation ps controller gamepad button circle console gaming sony
playstation-square|playstation ps controller gamepad button square console gaming sony
playstation-triangle|playstation ps controller gamepad button triangle console gaming sony
playstation-x|playstation ps controller gamepad button cross x console gaming sony
plus|add new create insert more plus-sign increase positive math cross plus
point|dot circle bullet marker spot small-circle point
pointer|cursor mouse-pointer mouse arrow click select cursor-arrow pointer
pointer-2|cursor mouse-pointer mouse arrow click select cursor-arrow pointer
pokeball|pokemon pokemon-go poke-ball catch game gaming nintendo ball pokeball
polaroid|instant-photo photo picture image snapshot instant-camera camera film memories polaroid
poo|poop poo emoji shit crap dung toilet funny
premium-rights|royalties copyright licensing premium rights money dollar payment intellectual-property
presentation|presentation-board slides slideshow powerpoint keynote whiteboard screen meeting lecture chart presentation
presentation-analytics|presentation chart analytics statistics report slides dashboard meeting graph business
puzzle|jigsaw extension plugin add-on addon piece solution game puzzle
puzzle-2|jigsaw extension plugin add-on addon piece solution game puzzle
quote|quotation quotation-marks blockquote citation testimonial cite text punctuation quote
radar|scan sonar detection tracking signal gps locate search radar
radioactive|radiation nuclear hazard danger warning toxic atomic reactor biohazard
rating-12-plus|age-rating age-limit age-restriction 12-plus adult pegi movie film content-rating rating plus
rating-14-plus|age-rating age-limit age-restriction 14-plus adult pegi movie film content-rating rating plus
rating-16-plus|age-rating age-limit age-restriction 16-plus adult pegi movie film content-rating rating plus
rating-18-plus|age-rating age-limit age-restriction 18-plus nsfw adult pegi movie film content-rating rating plus
rating-21-plus|age-rating age-limit age-restriction 21-plus adult pegi movie film content-rating rating plus
receipt|bill invoice payment purchase transaction money shopping paper total tax receipt
receipt-2|bill invoice payment purchase transaction money shopping paper total tax receipt
receipt-bitcoin|receipt bill invoice bitcoin btc crypto payment currency money transaction
receipt-dollar|receipt bill invoice dollar usd payment currency money transaction
receipt-euro|receipt bill invoice euro eur payment currency money transaction
receipt-pound|receipt bill invoice pound gbp sterling payment currency money transaction
receipt-refund|refund return money-back bill invoice receipt payment reimbursement
receipt-rupee|receipt bill invoice rupee inr payment currency money transaction
receipt-yen|receipt bill invoice yen jpy payment currency money transaction
receipt-yuan|receipt bill invoice yuan cny renminbi payment currency money transaction
rectangle|shape geometry box frame horizontal rectangle
rectangle-rounded-bottom|rectangle shape rounded-corners border-radius bottom tab ui rounded
rectangle-rounded-top|rectangle shape rounded-corners border-radius top tab ui rounded
rectangle-vertical|rectangle shape geometry portrait upright box vertical
registered|registered-trademark trademark copyright r symbol brand legal registered
relation-many-to-many|many-to-many database erd entity relationship model data sql relation many to
relation-one-to-many|one-to-many database erd entity relationship model data sql relation one many
relation-one-to-one|one-to-one database erd entity relationship model data sql relation one to
replace|swap exchange switch substitute change move replace
report-analytics|analytics statistics chart graph report dashboard results business sales
report-money|financial-report finance money sales revenue report business results
road-sign|traffic-sign signpost street-sign direction sign warning road
roller-skating|roller-skates skates skating rollerblade sport hobby roller
rollercoaster|roller-coaster amusement-park theme-park funfair ride attraction fun rollercoaster
rosette|badge award seal medal certificate verified rosette
rosette-asterisk|badge asterisk required award seal certificate rosette
rosette-discount|discount-badge sale discount coupon percent promo deal offer badge rosette
rosette-discount-check|verified verified-badge badge check approved certified official tick discount
rosette-number-0|number 0 zero digit badge rosette numeral
rosette-number-1|number 1 one digit badge rosette numeral
rosette-number-2|number 2 two digit badge rosette numeral
rosette-number-3|number 3 three digit badge rosette numeral
rosette-number-4|number 4 four digit badge rosette numeral
rosette-number-5|number 5 five digit badge rosette numeral
rosette-number-6|number 6 six digit badge rosette numeral
rosette-number-7|number 7 seven digit badge rosette numeral
rosette-number-8|number 8 eight digit badge rosette numeral
rosette-number-9|number 9 nine digit badge rosette numeral
ruler|measure measurement dimensions size length width scale ruler
ruler-2|measure measurement dimensions size length width scale ruler
ruler-3|measure measurement dimensions size length width scale ruler
salad|food vegetables healthy vegan vegetarian bowl meal diet salad
satellite|space orbit communication satellite-dish gps signal satellite
scale|balance scales justice law weigh libra legal equality scale
scale-outline|weight weighing-scale bathroom-scale weigh diet fitness measurement scale outline
school|graduation education student mortarboard university college academic hat learning
scuba-diving-tank|diving oxygen-tank air-tank scuba underwater diver tank
search|find magnifier magnifying-glass lookup zoom explore query browse search
secret-phrases|seed-phrase recovery-phrase mnemonic wallet crypto backup password words security
section|layout section dashed separator html website divider
seedling|sprout plant growth seed grow garden eco nature seedling
select|dropdown select-box combobox picker chevron-down input form select
send|paper-plane submit message email mail post send
send-2|paper-plane submit message email mail post
server|database hosting datacenter backend storage rack cloud server
server-2|database hosting datacenter backend storage rack cloud server
settings|cog gear preferences configuration options config setup control settings
settings-2|cog gear preferences configuration options config setup control settings
settings-ai|cog gear preferences ai artificial-intelligence machine-learning smart configuration options config settings
settings-automation|cog gear preferences automation automate workflow auto play configuration options config settings
shadow|drop-shadow box-shadow shade effect css dark light shadow
share-3|forward reply-all redirect send arrow share
shield|security protection protect guard safety secure defense antivirus shield
shield-check|security protection protect verified secured safe approved check tick guard safety secure shield
shield-checkered|security protection shield coat-of-arms crest knight heraldry guard checkered
shield-chevron|security protection shield badge rank military crest guard chevron
shield-half|security protection shield half partial safety guard secure
shield-lock|security protection protect lock locked private encrypted password guard safety secure shield
shirt|t-shirt tshirt clothes clothing apparel fashion shop wear shirt
shirt-sport|jersey sports-shirt kit team football soccer clothes shirt sport
shopping-cart|cart basket trolley shop store checkout ecommerce buy purchase supermarket shopping
sign-left|signpost direction-sign arrow-left left west direction road-sign sign
sign-right|signpost direction-sign arrow-right right east direction road-sign sign
sitemap|site-map hierarchy tree structure org-chart diagram navigation website
skew-x|skew horizontal slant distort transform italic oblique
skew-y|skew vertical slant distort transform oblique
skull|death dead danger poison pirate halloween skeleton skull
slice|cut knife crop slice-tool design slice
smart-home|home-automation smart-house iot connected-home house home wifi smart
sort-ascending-2|sort ascending asc order arrange list filter
sort-ascending-shapes|sort ascending asc order arrange shapes
sort-descending-2|sort descending desc order arrange list filter
sort-descending-shapes|sort descending desc order arrange shapes
soup|bowl soup food meal hot ramen
spade|spades cards poker casino suit playing-card spade
sparkle|star shine glitter magic highlight glow ai new sparkle
sparkle-2|star shine glitter magic highlight glow ai new sparkle
sparkles|stars shine glitter magic ai new clean sparkles
sparkles-2|stars shine glitter magic ai new sparkles
speedboat|motorboat boat speed water ship speedboat
sphere|ball globe orb 3d shape geometry solid sphere
sphere-2|ball globe orb 3d shape geometry solid sphere
spider|halloween insect bug cobweb arachnid spider
square|box rectangle shape geometry stop checkbox square
square-arrow-down|arrow-down arrow square box button down south direction
square-arrow-left|arrow-left arrow square box button left west direction
square-arrow-right|arrow-right arrow square box button right east direction
square-arrow-up|arrow-up arrow square box button up north direction
square-asterisk|asterisk required password star square box
square-check|checkbox checked check done task selected tick square
square-chevron-down|chevron-down chevron caret square box button down south
square-chevron-left|chevron-left chevron caret square box button left west
square-chevron-right|chevron-right chevron caret square box button right east
square-chevron-up|chevron-up chevron caret square box button up north
square-chevrons-down|chevrons-down double-chevron chevrons square box button down south
square-chevrons-left|chevrons-left double-chevron chevrons square box button left west
square-chevrons-right|chevrons-right double-chevron chevrons square box button right east
square-chevrons-up|chevrons-up double-chevron chevrons square box button up north
square-dot|square dot box checkbox radio point
square-f0|function-key f0 keyboard key button hotkey shortcut square
square-f1|function-key f1 keyboard key button hotkey shortcut square
square-f2|function-key f2 keyboard key button hotkey shortcut square
square-f3|function-key f3 keyboard key button hotkey shortcut square
square-f4|function-key f4 keyboard key button hotkey shortcut square
square-f5|function-key f5 keyboard key button hotkey shortcut square
square-f6|function-key f6 keyboard key button hotkey shortcut square
square-f7|function-key f7 keyboard key button hotkey shortcut square
square-f8|function-key f8 keyboard key button hotkey shortcut square
square-f9|function-key f9 keyboard key button hotkey shortcut square
square-forbid|forbidden block ban disabled stop square box forbid
square-forbid-2|forbidden block ban disabled stop square box forbid
square-half|half square split box shape
square-key|key password access lock square
square-letter-a|letter a character alphabet square box
square-letter-b|letter b character alphabet square box
square-letter-c|letter c character alphabet square box
square-letter-d|letter d character alphabet square box
square-letter-e|letter e character alphabet square box
square-letter-f|letter f character alphabet square box
square-letter-g|letter g character alphabet square box
square-letter-h|letter h character alphabet square box
square-letter-i|letter i character alphabet square box
square-letter-j|letter j character alphabet square box
square-letter-k|letter k character alphabet square box
square-letter-l|letter l character alphabet square box
square-letter-m|letter m character alphabet square box
square-letter-n|letter n character alphabet square box
square-letter-o|letter o character alphabet square box
square-letter-p|letter p character alphabet square box
square-letter-q|letter q character alphabet square box
square-letter-r|letter r character alphabet square box
square-letter-s|letter s character alphabet square box
square-letter-t|letter t character alphabet square box
square-letter-u|letter u character alphabet square box
square-letter-v|letter v character alphabet square box
square-letter-w|letter w character alphabet square box
square-letter-x|letter x character alphabet square box
square-letter-y|letter y character alphabet square box
square-letter-z|letter z character alphabet square box
square-minus|minus indeterminate checkbox collapse remove subtract square
square-number-0|number 0 zero digit square box
square-number-1|number 1 one digit square box
square-number-2|number 2 two digit square box
square-number-3|three number digit numeral square box badge count step numbered
square-number-4|four number digit numeral square box badge count step numbered
square-number-5|five number digit numeral square box badge count step numbered
square-number-6|six number digit numeral square box badge count step numbered
square-number-7|seven number digit numeral square box badge count step numbered
square-number-8|eight number digit numeral square box badge count step numbered
square-number-9|nine number digit numeral square box badge count step numbered
square-percentage|percent percentage discount sale ratio proportion statistic square box badge
square-plus|add create new insert plus button square box expand
square-rotated|diamond rhombus rotated shape geometry quadrilateral lozenge rhombus-shape kite square
square-rotated-asterisk|diamond asterisk star required mandatory wildcard symbol rhombus shape square rotated
square-rotated-forbid|diamond forbidden ban blocked restricted prohibited no-entry rhombus shape square rotated forbid
square-rotated-forbid-2|diamond forbidden ban blocked restricted prohibited no-entry rhombus shape square rotated forbid
square-rounded|square rounded squircle shape box rectangle geometry checkbox
square-rounded-arrow-down|arrow direction south bottom descend lower square rounded squircle button navigation down
square-rounded-arrow-left|arrow direction west back previous square rounded squircle button navigation left
square-rounded-arrow-right|arrow direction east forward next square rounded squircle button navigation right
square-rounded-arrow-up|arrow direction north top ascend raise square rounded squircle button navigation
square-rounded-check|check checkmark tick done success confirmed approved checkbox checked squircle square rounded
square-rounded-chevron-down|chevron caret arrow dropdown expand south bottom descend lower square rounded squircle button navigation down
square-rounded-chevron-left|chevron caret arrow back previous west square rounded squircle button navigation left
square-rounded-chevron-right|chevron caret arrow next forward east square rounded squircle button navigation right
square-rounded-chevron-up|chevron caret arrow collapse north top ascend raise square rounded squircle button navigation
square-rounded-chevrons-down|chevrons double chevron caret double-arrow scroll-down south square rounded squircle button navigation down
square-rounded-chevrons-left|chevrons double chevron caret double-arrow first rewind west square rounded squircle button navigation left
square-rounded-chevrons-right|chevrons double chevron caret double-arrow last skip fast-forward east square rounded squircle button navigation right
square-rounded-chevrons-up|chevrons double chevron caret double-arrow scroll-up north square rounded squircle button navigation
square-rounded-letter-a|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-b|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-c|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-d|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-e|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-f|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-g|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-h|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-i|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-j|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-k|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-l|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-m|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-n|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-o|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-p|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-q|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-r|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-s|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-t|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-u|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-v|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-w|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-x|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-y|letter alphabet character latin initial square rounded squircle box badge
square-rounded-letter-z|letter alphabet character latin initial square rounded squircle box badge
square-rounded-minus|minus remove subtract delete collapse button squircle rounded square
square-rounded-number-0|zero number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-1|one number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-2|two number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-3|three number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-4|four number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-5|five number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-6|six number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-7|seven number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-8|eight number digit numeral square rounded squircle box badge count step numbered
square-rounded-number-9|nine number digit numeral square rounded squircle box badge count step numbered
square-rounded-percentage|percent percentage discount sale ratio proportion statistic squircle rounded square badge
square-rounded-plus|add create new insert plus button expand squircle rounded square
square-rounded-x|close cancel delete remove dismiss exit clear cross times squircle rounded square
square-x|close cancel delete remove dismiss exit clear cross times square box
squares|squares boxes layers copy duplicate overlap stack shapes
stack|layers stack pile layout elements components levels z-order stacked
stack-2|layers stack pile layout elements components levels z-order stacked
stack-3|layers stack pile layout elements components levels z-order stacked
star|favorite rating rate review bookmark like featured favourite star
star-half|rating half-star rate review score favorite partial stars rating-star star half
stars|sparkle rating favorites night sky space magic shine stars
steering-wheel|car drive driving vehicle steer wheel automotive racing steering
subtitles|captions closed-captions cc accessibility a11y video text transcript
sun|light-mode light theme day brightness weather sunny bright sun
sun-high|sun high-temperature heat hot weather forecast summer sunny daylight high
sun-low|sun low-temperature cool weather forecast winter sunny daylight low
sunglasses|glasses shades eyewear summer sun sunny cool daylight eyeglasses sunglasses
sunrise|sun morning dawn day horizon weather sunny daylight sunrise
sunset|sun evening dusk night horizon weather sunny daylight sunset
sunset-2|sun evening dusk night horizon weather sunny daylight sunset
swipe-down|gesture touch swipe slide scroll-down hand mobile south
swipe-left|gesture touch swipe slide scroll-left hand mobile west
swipe-right|gesture touch swipe slide scroll-right hand mobile east
swipe-up|gesture touch swipe slide scroll-up hand mobile north
table|spreadsheet grid data rows columns sheet excel cells database table
table-column|column spreadsheet grid data table excel cells sheet tabular
table-row|row spreadsheet grid data table excel cells sheet tabular
tag|label price-tag price sale discount shopping category tagging tag
tag-starred|label price-tag favorite featured star bookmark price sale shopping tag starred
tags|labels price-tags categories tagging sale discount shopping price label tags
tags-chevron-down|labels tags chevron caret dropdown expand categories filter select down
tags-chevron-left|labels tags chevron caret dropdown previous categories filter select left
tags-chevron-right|labels tags chevron caret dropdown next categories filter select right
tags-chevron-up|labels tags chevron caret dropdown collapse categories filter select up
target|bullseye aim goal focus objective crosshair target goals
tax|tax taxes vat fee duty finance government percentage invoice
tax-euro|tax taxes vat fee duty euro eur finance invoice
tax-pound|tax taxes vat fee duty pound gbp sterling finance invoice
temperature|temperature thermometer weather celsius fahrenheit degrees heat cold forecast
temperature-minus|temperature thermometer weather celsius fahrenheit degrees heat cold decrease lower cooler minus
temperature-plus|temperature thermometer weather celsius fahrenheit degrees heat cold increase raise warmer plus
template|layout grid template masonry collage blocks wireframe dashboard
terminal-2|console command-line cli shell prompt bash cmd command window code terminal
test-pipe-2|test-tube lab laboratory chemistry science experiment sample vial tube test
thumb-down|dislike thumbs-down downvote bad negative feedback reaction thumbs vote thumb down
thumb-up|like thumbs-up upvote good positive approve feedback reaction thumb
ticket|ticket pass coupon admission event cinema concert voucher
tilt-shift|tilt-shift blur focus lens photo camera filter miniature tilt shift
time-duration-60|duration sixty 60-minutes hour one-hour timer time clock
timeline-event|timeline event milestone history roadmap schedule events chronology
toggle-left|toggle switch off on-off checkbox setting control disabled left
toggle-right|toggle switch on on-off checkbox setting control enabled right
tool|wrench spanner tool repair fix settings maintenance tools
tools-kitchen-2|cutlery utensils fork knife restaurant food dining eat
tooltip|tooltip hint popover info help hover callout tools tip
tower|tower castle fortress rook chess building turret fort
traffic-lights|traffic-light stoplight signal semaphore road red yellow green
train|train railway rail locomotive metro transport travel railroad
transform|transform convert change reshape morph anchor transformation modify
transition-bottom|transition animation slide move down bottom effect slide-down
transition-left|transition animation slide move left effect slide-left slide-in
transition-right|transition animation slide move right effect slide-right slide-in
transition-top|transition animation slide move up top effect slide-up
trash|delete remove bin garbage rubbish waste-basket trash-can recycle-bin trash
trash-x|delete remove bin garbage trash-can empty-trash discard waste rubbish trash
treasure-chest|treasure chest loot reward gold pirate game box
triangle|triangle shape geometry delta warning polygon triangular
triangle-inverted|triangle inverted upside-down shape geometry delta polygon triangular
triangle-minus|triangle shape remove subtract delete delta polygon triangular
triangle-plus|triangle shape add create new delta polygon triangular
triangle-square-circle|shapes geometry triangle square circle elements primitives delta polygon
trolley|trolley hand-truck dolly cart luggage moving delivery handcart
trophy|trophy award winner prize cup achievement champion success
truck|truck lorry van delivery shipping transport vehicle freight
typeface|typeface font typography letter text glyph fonts glyphs
ufo|ufo alien spaceship flying-saucer sci-fi space extraterrestrial outer-space
umbrella|umbrella rain weather protection insurance parasol shelter rainy
user|person account profile avatar member people human login identity user
user-pentagon|person account profile avatar member pentagon badge shape
user-square|person account profile avatar member square badge frame
user-square-rounded|person account profile avatar member square rounded squircle badge frame
ux-circle|ux user-experience design circle user ui user-interface usability design-thinking
vacuum-cleaner|vacuum hoover robot-vacuum roomba cleaning housework home cleaner
vault|vault safe security bank lock secure storage money
versions|versions version-history revisions copies variants history backup releases
video|video camera camcorder recording movie film record vlog
video-minus|video camera recording remove subtract delete vlog film minus
video-plus|video camera recording add create new vlog film plus
viewfinder|viewfinder crosshair target aim focus camera focus-frame frame
vignette|vignette photo effect filter edge darken image editing
vocabulary|vocabulary dictionary translate translation language book words glossary
volume-4|volume sound speaker audio lowest quiet loudness speaker-low
wall|wall brick firewall construction building bricks brickwall barrier
wand|magic magic-wand wizard auto ai sparkle tool magic-trick wand
wash-dry-1|laundry care-label clothes washing dry drying low-heat laundry-symbol garment wash
wash-dry-2|laundry care-label clothes washing dry drying medium-heat laundry-symbol garment wash
wash-dry-3|laundry care-label clothes washing dry drying high-heat laundry-symbol garment wash
wash-dry-a|laundry care-label clothes washing dry-clean any-solvent laundry-symbol garment textile wash dry
wash-dry-dip|laundry care-label clothes washing drip-dry dry drying laundry-symbol garment wash dip
wash-dry-f|laundry care-label clothes washing dry-clean petroleum-solvent laundry-symbol garment textile wash dry
wash-dry-flat|laundry care-label clothes washing dry-flat dry drying laundry-symbol garment
wash-dry-hang|laundry care-label clothes washing line-dry hang-dry dry drying wash hang
wash-dry-p|laundry care-label clothes washing dry-clean perchloroethylene laundry-symbol garment textile wash dry
wash-dry-shade|laundry care-label clothes washing dry-in-shade dry drying laundry-symbol garment wash shade
wash-dry-w|laundry care-label clothes washing wet-clean professional laundry-symbol garment textile wash dry
wash-machine|washing-machine washer laundry appliance clothes laundry-symbol garment textile washing wash machine
wash-tumble-dry|laundry care-label clothes washing tumble-dry dryer drying laundry-symbol garment wash tumble dry
wheel|wheel tire tyre car rim spin wheels tyres
windmill|windmill wind-turbine mill energy renewable farm gust wind-power
window|window house home glass frame building gust windows
windsock|windsock wind direction airport weather gust wind-indicator airfield
woman|woman female girl lady person gender women feminine
world|globe earth world internet global web international language planet
world-latitude|latitude parallels globe earth world geography coordinates planet
writing|writing pen write note edit compose document signing
writing-sign|signature sign pen contract agreement document esign signing writing
x|close cancel remove delete dismiss exit clear cross times multiply x
x-mark|close cancel remove delete dismiss exit clear cross times x
xbox-a|xbox controller gamepad button game console a microsoft
xbox-b|xbox controller gamepad button game console b microsoft
xbox-x|xbox controller gamepad button game console x microsoft
xbox-y|xbox controller gamepad button game console y microsoft
yin-yang|yin-yang balance harmony taoism peace symbol yinyang tao yin yang
zeppelin|zeppelin airship blimp dirigible balloon aircraft zeppelins aviation
zoom|search find magnifier magnifying-glass lookup zoom zooming magnify
zoom-cancel|zoom magnifier magnifying-glass search cancel clear-search stop close
zoom-check|zoom magnifier magnifying-glass search done success confirmed approved verified found check
zoom-code|zoom magnifier magnifying-glass search code inspect developer debug programming
zoom-exclamation|zoom magnifier magnifying-glass search warning alert error attention no-results exclamation
zoom-in|zoom-in magnify enlarge plus magnifier magnifying-glass scale zooming zoom in
zoom-in-area|zoom-in area selection magnify enlarge region magnifier zooming zoom
zoom-money|zoom magnifier magnifying-glass search money price finance dollar compare budget
zoom-out|zoom-out shrink reduce minus magnifier magnifying-glass scale zooming zoom out
zoom-out-area|zoom-out area selection shrink reduce region magnifier zooming zoom out
zoom-pan|pan zoom move navigate magnifier arrows zooming move-view
zoom-question|zoom magnifier magnifying-glass search help faq ask support unknown question
zoom-scan|zoom magnifier magnifying-glass search scan focus analyze inspect
zsh|zsh z-shell shell terminal command-line cli console prompt bash unix macos linux`
