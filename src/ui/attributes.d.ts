declare module "vue" {
  /** What every component hands on to its root element. */
  interface AllowedComponentProps {
    id?: string;
    inert?: boolean;
    onClick?: (event: MouseEvent) => void;
  }
}

export {};
