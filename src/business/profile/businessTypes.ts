/**
 * Supplies the types that the pickers list, in this order, from one text split when the module
 * loads. Each comma ends an entry, so a name cannot contain one, and a trailing comma would add an
 * empty entry. Trimming removes line breaks and indentation: the first piece becomes "Event
 * Organiser". Entries must be unique because the pickers use them as React keys. They are also the
 * stored values, so after renaming one, profiles saved with the old text show no selected row.
 * Keep "Other", which the pickers recommend when a search finds nothing.
 */
export const BUSINESS_TYPES: readonly string[] = `
  Event Organiser, Music Venue, Night Club, Tavern, Shisanyama, Bar & Lounge, Cocktail Bar, Karaoke Bar,
  Comedy Club, Jazz Club, After Party Venue, Restaurant, Fast Food, Kota Shop, Braai Spot, Food Truck,
  Catering, Bakery, Confectionery, Butchery, Spaza Shop, Bottle Store, Coffee Shop, Juice Bar,
  Ice Cream Parlour, Tuck Shop, DJ / Artist, Music Producer, Recording Studio, Photography, Videography,
  Graphic Design, Content Creator, Podcast Studio, Film Production, Gallery, Street Artist, Illustrator,
  Animation Studio, Fashion Brand, Clothing Store, Thrift Shop, Tailor / Seamstress, Sneaker Store,
  Barber Shop, Hair Salon, Nail Salon, Beauty Parlour, Tattoo Studio, Piercing Studio, Makeup Artist,
  Skincare Brand, Transport Provider, Bakkie Hire, Moving Company, Courier / Delivery, Chauffeur / Driver,
  Minibus Taxi, Car Rental, Motorcycle Delivery, Event Shuttle, Logistics Company, Electrician, Plumber,
  Builder / Contractor, Welder / Fabricator, Painter, Tiler, Handyman, Cleaning Service, Pest Control,
  Security Company, Locksmith, Gardener / Landscaper, Pool Service, Decor & Styling, Sound & AV Equipment,
  Event Security, Bouncy Castle Hire, Tent & Marquee Hire, Chair & Table Hire, Generator Hire,
  Lighting Rental, Photo Booth Hire, Event Staffing, Gym / Fitness Centre, Personal Trainer, Yoga Studio,
  Pilates Studio, Nutritionist / Dietitian, Physiotherapist, Massage Therapist, Pharmacy,
  Traditional Healer / Herbalist, Mental Health Practitioner, Tutoring / Academic, Driving School,
  Coding Bootcamp, Language School, Music School, Dance Academy, Skills Training, Life Coaching,
  Legal Services, Accounting / Tax, Financial Advisor, Tech / App Development, IT Support, Web Design,
  Social Media Management, Digital Marketing Agency, E-Commerce Store, Crypto / Fintech, General Retail,
  Electronics Store, Hardware Store, Furniture Store, Book Store, Gift Shop, Pet Shop, Toy Store,
  Sports Equipment, Community Organisation, Church / Religious Org, NPO / Charity, Sports Club / Team,
  Stokvel, Cultural Association, Sponsor / Brand, Influencer, Model Agency, PR Agency, Other`
  .split(',')
  .map((type) => type.trim());
